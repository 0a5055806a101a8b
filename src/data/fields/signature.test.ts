/*
 * Checks the compact text of strokes in both directions, the size of the drawing made from them,
 * and what each signature format stores and shows. The signature tests use a fixed drawing in
 * place of a pad, so that every stored text can be compared exactly.
 */
import { describe, expect, it } from 'vitest';
import { type Drawing, signatureAddress, writeSignature } from './signature';
import { drawStrokes, readStrokes, writeStrokes } from './strokes';

/** "40,20 42,18 | 5,6": two strokes. */
const strokesOf = (text: string) =>
  text ? text.split(' | ').map((stroke) => stroke.split(' ').map((point) => ({ x: +point.split(',')[0], y: +point.split(',')[1] }))) : [];

describe('the text of strokes', () => {
  // The x row 40, 42, 75, 30 has the steps 40, 2, 33 and -45. In base 30 these are 1E, 2, 1x and,
  // after the Z that turns back, 1J.
  it.each([
    ['40,20 42,18 75,50 30,120 | 5,6', '1E21xZ1J_kZ2Y1w2E_5_6'],
    ['100,50 101,50 99,20 99,55 140,54', '3E1Z20Y1F_1O0Z1uY1zZ1'],
    ['0,0 -5,900 -5,0', '0Z50_01uuZ1uu'],
    ['', ''],
  ])('%s is %s', (strokes, text) => {
    expect(writeStrokes(strokesOf(strokes))).toBe(text);
    expect(readStrokes(text)).toEqual(strokesOf(strokes));
  });

  // Positions are rounded, not steps: 0, 1, 1, 2 gives the steps 0101, while each step of 0.4
  // rounded alone would give 0.
  it('counts whole pixels without adding up what it leaves out', () => {
    expect(writeStrokes(strokesOf('0.4,0 0.8,0 1.2,0 1.6,0'))).toBe('0101_0000');
  });

  // The margin is 4 on each side: x from 30 to 75 starts at 26 and is 75 + 4 - 26 = 53 wide.
  it.each([
    ['40,20 75,120 | 30,18', 'viewBox="26 14 53 110"'],
    ['5,6', 'viewBox="1 2 8 8"'],
    ['', 'viewBox="0 0 1 1"'],
  ])('the drawing of %s is as large as its lines', (strokes, box) => {
    expect(drawStrokes(strokesOf(strokes))).toContain(box);
  });
});

const SVG = '<svg xmlns="http://www.w3.org/2000/svg"><path d="M1 2"/></svg>';
const PICTURE = 'data:image/png;base64,iVBOR/+A=';
const drawing: Drawing = { svg: () => SVG, image: () => PICTURE, strokes: () => strokesOf('5,6') };
const inAddress = (svg: string) => `data:image/svg+xml,${encodeURIComponent(svg)}`;

describe('stored signatures', () => {
  it.each([
    ['svgbase64', encodeURIComponent(btoa(SVG)), `data:image/svg+xml;base64,${btoa(SVG)}`],
    ['base30', '5_6', inAddress(drawStrokes(strokesOf('5,6')))],
    ['image', 'data%3Aimage%2Fpng%3Bbase64%2CiVBOR%2F%2BA%3D', PICTURE],
    [
      'svg',
      'ASCII3Csvg xmlnsASCII3DASCII22http://www.w3.org/2000/svgASCII22ASCII3EASCII3Cpath dASCII3DASCII22M1 2ASCII22/ASCII3EASCII3C/svgASCII3E',
      inAddress(SVG),
    ],
    ['other', undefined, ''],
    [undefined, undefined, ''],
  ])('as %s', (format, stored, address) => {
    expect(writeSignature(format, drawing)).toBe(stored);
    // The 'x' stands in for a format that stores nothing, so that the empty address comes from the
    // format and not from an empty text.
    expect(signatureAddress(format, stored ?? 'x')).toBe(address);
    expect(signatureAddress(format, '')).toBe('');
  });

  it('shows a drawing that was a part of its page as a picture too', () => {
    expect(signatureAddress('svg', '<svg width="9"></svg>')).toBe(inAddress('<svg xmlns="http://www.w3.org/2000/svg" width="9"></svg>'));
  });
});
