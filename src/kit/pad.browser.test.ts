import { expect, it, vi } from 'vitest';
import { signatureAddress, writeSignature } from '../data/fields/signature';
import { startPad } from './pad';

it('keeps what is written in each of the four formats, and shows it again', async () => {
  const box = document.body.appendChild(document.createElement('div'));
  box.style.cssText = 'width:300px;height:100px';
  const drawing = startPad(box);
  const canvas = box.firstElementChild as HTMLCanvasElement;
  await vi.waitFor(() => expect(canvas.style.touchAction).toBe('none'));
  const { left, top } = canvas.getBoundingClientRect();
  const move = (type: string, x: number): void => {
    const at = { clientX: left + x, clientY: top + 20, buttons: type === 'pointerup' ? 0 : 1 };
    const target = type === 'pointerdown' ? canvas : window;
    target.dispatchEvent(new PointerEvent(type, { ...at, pointerId: 1, isPrimary: true, bubbles: true }));
  };
  move('pointerdown', 10);
  for (const x of [40, 80]) move('pointermove', x);
  move('pointerup', 80);

  for (const format of ['svgbase64', 'base30', 'image', 'svg']) {
    const stored = writeSignature(format, drawing());
    const picture = new Image();
    picture.src = signatureAddress(format, stored);
    await picture.decode();
    const copy = Object.assign(document.createElement('canvas'), { width: 60, height: 20 }).getContext('2d') as CanvasRenderingContext2D;
    copy.drawImage(picture, 0, 0, 60, 20);
    const drawn = copy.getImageData(0, 0, 60, 20).data.some((value, i) => i % 4 === 3 && value > 0);
    expect([format, drawn]).toEqual([format, true]);
  }
  expect(writeSignature('base30', drawing())).toMatch(/^a\w*_k0+$/);
  box.remove();
});
