// The browser's stand-in for the phone's code scanner: the browser's camera in a layer over the page or, without one, the typed code.
import { Html5Qrcode } from 'html5-qrcode';
import { noteChange } from '../kit/doublePress';
import type { ScanResult } from '../platform/phone/contract';

let scans = 0;
const CANCELLED: ScanResult = { text: '', cancelled: true };

interface Layer {
  element: HTMLDialogElement;
  /** Settles when the user gives up. */
  closed: Promise<ScanResult>;
}

const LOOK =
  'position:fixed;inset:0;z-index:20000;display:flex;flex-direction:column;align-items:center;justify-content:center;gap:16px;width:100%;height:100%;max-width:none;max-height:none;margin:0;padding:16px;border:0;background:rgba(0,0,0,.85);color:#fff';

/** Pages of every look have it. */
const CONTROL = 'min-height:44px;min-width:44px;padding:8px 14px;border:0;border-radius:5px;font:inherit;font-size:16px';

function openLayer(content: HTMLElement, prompt: string): Layer {
  const element = document.createElement('dialog');
  element.style.cssText = LOOK;
  element.setAttribute('aria-label', prompt);
  const text = Object.assign(document.createElement('p'), { textContent: prompt });
  const close = Object.assign(document.createElement('button'), { type: 'button', textContent: '✕', className: 'btn btn-default' });
  close.style.cssText = CONTROL;
  element.append(content, text, close);
  document.body.append(element);
  element.showModal?.(); // keeps the focus, also from a dialog of the page below
  noteChange();
  const closed = new Promise<ScanResult>((done) => {
    close.addEventListener('click', () => done(CANCELLED));
    element.addEventListener('cancel', () => done(CANCELLED));
  });
  return { element, closed };
}

async function typeCode(): Promise<ScanResult> {
  const form = document.createElement('form');
  form.style.cssText = 'display:flex;gap:8px;width:min(92vw,420px)';
  const input = Object.assign(document.createElement('input'), {
    type: 'text',
    className: 'form-control',
    autocomplete: 'off',
    required: true,
  });
  input.setAttribute('aria-label', 'Code');
  const ok = Object.assign(document.createElement('button'), { textContent: 'OK', className: 'btn btn-primary' });
  input.style.cssText = `${CONTROL};flex:1;min-width:0`;
  ok.style.cssText = CONTROL;
  form.append(input, ok);
  const { element, closed } = openLayer(form, 'This device has no camera: type the code.');
  input.focus();
  const typed = new Promise<ScanResult>((done) =>
    form.addEventListener('submit', (event) => {
      event.preventDefault();
      done({ text: input.value, cancelled: false });
    }),
  );
  const result = await Promise.race([typed, closed]);
  element.close?.();
  element.remove();
  return result;
}

async function readCode(prompt: string, formatsToSupport?: number[]): Promise<ScanResult> {
  const area = Object.assign(document.createElement('div'), { id: `code-scanner-${++scans}` });
  area.style.cssText = 'width:min(92vw,560px)';
  const { element, closed } = openLayer(area, prompt);
  const camera = new Html5Qrcode(area.id, { verbose: false, formatsToSupport });
  let starting: Promise<unknown> = Promise.resolve();
  const read = new Promise<ScanResult>((done, fail) => {
    const found = (text: string): void => done({ text, cancelled: false });
    starting = camera.start({ facingMode: 'environment' }, { fps: 10 }, found, () => undefined);
    starting.catch(fail);
  });
  try {
    return await Promise.race([read, closed]);
  } finally {
    element.close?.();
    element.style.display = 'none';
    // a camera that is still starting can only be stopped once it runs
    starting
      .then(() => camera.stop())
      .catch(() => undefined)
      .then(() => element.remove());
  }
}

/** Pages from plain http hosts are kept from the camera, as if there were none. */
async function hasCamera(): Promise<boolean> {
  const devices = (await navigator.mediaDevices?.enumerateDevices().catch(() => [])) ?? [];
  return devices.some(({ kind }) => kind === 'videoinput');
}

/** `formats` are the numbers of the kinds of code to look for; all without them. */
export async function scanCode(prompt: string, formats?: number[]): Promise<ScanResult> {
  return (await hasCamera()) ? readCode(prompt, formats) : typeCode();
}
