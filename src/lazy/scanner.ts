// The browser's stand-in for the phone's code scanner: the browser's camera in a layer over the page.
import { Html5Qrcode } from 'html5-qrcode';
import type { ScanResult } from '../platform/phone';

let scans = 0;

function layer(prompt: string, id: string): { element: HTMLElement; close: HTMLButtonElement } {
  const element = document.createElement('div');
  element.style.cssText =
    'position:fixed;inset:0;z-index:20000;display:flex;flex-direction:column;align-items:center;justify-content:center;gap:16px;background:rgba(0,0,0,.85);color:#fff';
  const area = Object.assign(document.createElement('div'), { id });
  area.style.cssText = 'width:min(92vw,560px)';
  const text = Object.assign(document.createElement('p'), { textContent: prompt });
  const close = Object.assign(document.createElement('button'), { type: 'button', textContent: '✕', className: 'btn btn-default' });
  element.append(area, text, close);
  document.body.append(element);
  return { element, close };
}

export async function scanCode(prompt: string): Promise<ScanResult> {
  const id = `code-scanner-${++scans}`;
  const { element, close } = layer(prompt, id);
  const camera = new Html5Qrcode(id, { verbose: false });
  const cancelled = new Promise<ScanResult>((done) => close.addEventListener('click', () => done({ text: '', cancelled: true })));
  let starting: Promise<unknown> = Promise.resolve();
  const read = new Promise<ScanResult>((done, fail) => {
    const found = (text: string): void => done({ text, cancelled: false });
    starting = camera.start({ facingMode: 'environment' }, { fps: 10 }, found, () => undefined);
    starting.catch(fail);
  });
  try {
    return await Promise.race([read, cancelled]);
  } finally {
    element.style.display = 'none';
    // a camera that is still starting can only be stopped once it runs
    starting
      .then(() => camera.stop())
      .catch(() => undefined)
      .then(() => element.remove());
  }
}
