/*
 * Draws into real page elements, all at once, and reads the results back from the document.
 */
import { expect, it, vi } from 'vitest';
import { drawBarcode, drawQrCode } from './codes';

/**
 * Must be attached to the page: a detached element would measure 0 wide.
 */
const box = (): HTMLElement => document.body.appendChild(document.createElement('div'));

it('draws codes, and shows a value that a code cannot hold as text', async () => {
  const [bars, squares, refused] = [box(), box(), box()];
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  await Promise.all([
    drawBarcode(bars, { value: '4710088412345', type: 'code128' }),
    drawQrCode(squares, { value: '王 <b>', height: 90 }),
    drawBarcode(refused, { value: '<b>x</b>' }),
  ]);
  expect(bars.querySelectorAll('rect').length).toBeGreaterThan(20);
  expect(squares.querySelector('svg')?.getBoundingClientRect().width).toBe(90);
  // Had the value been inserted as markup, this would read "x".
  expect(refused.textContent).toBe('<b>x</b>');
});
