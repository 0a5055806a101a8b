/*
 * Tries the scanner, camera, upload and position of phonePort in a real Chromium against a server
 * started for these tests. Before the browser starts, a film showing a QR code is written to a
 * temporary folder, because a launch argument names that file as the camera's picture. Each test
 * opens its own page through newPage and calls phonePort inside it; the answers come back to be
 * compared. At the end the browser and the server are closed before the folder is removed.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright';
import qrcode from 'qrcode-generator';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../server/app.ts';
import type { Phone } from '../../src/platform/phone/contract.ts';

/**
 * Exists only in the pages of the browser. The declaration gives types to the callbacks of
 * evaluate, which run there; called in Node it would be a ReferenceError.
 */
declare const phonePort: () => Phone;

const folder = mkdtempSync(join(tmpdir(), 'camera-'));
let server: RunningServer;
let browser: Browser;

/** A film of one picture that shows the text as a QR code, for the browser's pretended camera. */
function film(text: string): Buffer {
  // Type 0 lets the library choose the smallest code that holds the text; the number of modules is
  // known only after make().
  const code = qrcode(0, 'M');
  code.addData(text);
  code.make();
  const [width, height, dot] = [640, 480, 12];
  // Centres the code. 'Orvo 42' takes 21 modules, so 21 * 12 = 252 pixels and an edge of (480 -
  // 252) / 2 = 114 above; to the left it is 80 more, 194.
  const edge = (height - code.getModuleCount() * dot) / 2;
  const light = Buffer.alloc(width * height, 235);
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      // Rounding has to go down, not towards zero: at x = 193 the column is floor(-1 / 12) = -1
      // and so outside, while cutting off would make it column 0.
      const [row, column] = [Math.floor((y - edge) / dot), Math.floor((x - edge - (width - height) / 2) / dot)];
      const inside = row >= 0 && column >= 0 && row < code.getModuleCount() && column < code.getModuleCount();
      if (inside && code.isDark(row, column)) light[y * width + x] = 16;
    }
  // C420 has two colour planes of a quarter of the size each, hence half as many bytes after the
  // light; one value throughout leaves the picture without colour.
  const frame = Buffer.concat([Buffer.from('FRAME\n'), light, Buffer.alloc((width * height) / 2, 128)]);
  return Buffer.concat([Buffer.from(`YUV4MPEG2 W${width} H${height} F10:1 Ip A1:1 C420jpeg\n`), frame, frame]);
}

beforeAll(async () => {
  server = await startServer({ port: 0, testMode: true, www: process.env.WWW || 'dist/www' });
  writeFileSync(join(folder, 'code.y4m'), film('Orvo 42'));
  const camera = ['--use-fake-device-for-media-stream', `--use-file-for-fake-video-capture=${join(folder, 'code.y4m')}`];
  const args = ['--disable-gpu', '--use-fake-ui-for-media-stream', ...camera];
  browser = await chromium.launch({ executablePath: process.env.CHROMIUM, args });
});
afterAll(async () => {
  await browser?.close();
  await server?.close();
  rmSync(folder, { recursive: true, force: true });
});

async function newPage(options = {}): Promise<Page> {
  const page = await browser.newPage({ baseURL: server.url, ...options });
  await page.goto('/timeout.html');
  return page;
}

test('a browser reads codes with its camera, and the user may stop it', async () => {
  const page = await newPage();
  expect(await page.evaluate(() => phonePort().scanner.scan('Hold still'))).toEqual({ text: 'Orvo 42', cancelled: false });
  await page.waitForFunction(() => !document.querySelector('video'));
  await page.evaluate(() => {
    // A camera that never answers: the scan is held while starting, and the button has to end it
    // even then.
    navigator.mediaDevices.getUserMedia = () => new Promise(() => undefined);
  });
  // Not awaited yet, because it settles only through the click that follows. Stopping is an answer
  // with cancelled set, whereas a refused camera rejects.
  const stopped = page.evaluate(() => phonePort().scanner.scan());
  await page.getByRole('button', { name: '✕' }).click();
  expect(await stopped).toEqual({ text: '', cancelled: true });
  await page.evaluate(() => {
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new Error('No camera'));
  });
  const refused = page.evaluate(() =>
    phonePort()
      .scanner.scan()
      .catch((error) => `${error}`),
  );
  expect(await refused).toContain('No camera');
});

test('a browser takes a picture from a file, in the asked size, and sends it', async () => {
  const page = await newPage();
  const picture = await page.screenshot();
  const chooser = page.waitForEvent('filechooser');
  const sent = page.evaluate(async () => {
    const { camera, transfer } = phonePort();
    const { content, name } = await camera.take({ width: 200, height: 200, quality: 25 });
    // Decoding the content shows that it is a real picture, and its longer side must be the 200
    // asked for.
    const { width, height } = await createImageBitmap(content);
    // The rejection is turned into a value, so that the test can compare its code, source and
    // target.
    const refused = await transfer.upload(content, '/handler/file_upload.ashx', { fileName: name }).catch((error) => error);
    return { type: content.type, name, size: Math.max(width, height), refused };
  });
  await (await chooser).setFiles({ name: 'my photo.png', mimeType: 'image/png', buffer: picture });
  const target = '/handler/file_upload.ashx';
  expect(await sent).toMatchObject({
    type: 'image/jpeg',
    name: 'my photo.jpg',
    size: 200,
    refused: { code: 3, source: 'my photo.jpg', target },
  });
});

test('a browser tells where it is, or why not', async () => {
  const page = await newPage({ geolocation: { latitude: 25.03, longitude: 121.56 }, permissions: ['geolocation'] });
  expect(await page.evaluate(() => phonePort().position.current({ highAccuracy: true }))).toEqual({ lat: 25.03, lng: 121.56 });
  // Without the permission the same call must reject with code 1, which the Geolocation API uses
  // for a denied permission.
  await page.context().clearPermissions();
  expect(
    await page.evaluate(() =>
      phonePort()
        .position.current()
        .catch(({ code }) => code),
    ),
  ).toBe(1);
});
