/*
 * Checks that each UTF-16 unit gets its own bytes, surrogate halves and zero included.
 */
import { expect, test } from 'vitest';
import { toBytes } from './bytes';

test.each([
  ['A', '41'],
  ['é', 'c3a9'],
  ['中', 'e4b8ad'],
  ['😀', 'eda0bdedb880'],
  ['\0', 'c080'],
])('%s as bytes', (text, bytes) => {
  expect([...toBytes(text)].map((sign) => sign.charCodeAt(0).toString(16)).join('')).toBe(bytes);
});
