import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { guardAndroid, guardIos, withKeys } from './projects.mjs';

const plist = (...lines: string[]): string => `<plist version="1.0">\n<dict>\n${lines.join('\n')}\n</dict>\n</plist>\n`;
const CAMERA = '\t<key>NSCameraUsageDescription</key>\n\t<string>Our own words.</string>';
const RULES = '\t<key>NSAppTransportSecurity</key>\n\t<dict>\n\t\t<key>NSAllowsLocalNetworking</key>\n\t\t<true/>\n\t</dict>';

test('an iPhone project gets the keys that it lacks, each once, and keeps its own', () => {
  const packed = withKeys(plist(CAMERA), false);
  expect(packed).toContain(CAMERA);
  expect(packed.match(/<key>NSCameraUsageDescription/g)).toHaveLength(1);
  expect(packed).toMatch(/<key>NSMicrophoneUsageDescription<\/key>\s*<string>.+<\/string>.*<\/dict>\s*<\/plist>/s);
  expect(packed).not.toContain('NSAppTransportSecurity');
  expect(withKeys(packed, false)).toBe(packed);
});

test.each([
  ['no rules', plist()],
  ['rules of its own', plist(RULES)],
])('for a server at http, one with %s lets its pages ask there', (_name, before) => {
  const packed = withKeys(before, true);
  expect(packed).toMatch(/<key>NSAppTransportSecurity<\/key>\s*<dict>\s*<key>NSAllowsArbitraryLoadsInWebContent<\/key>\s*<true\/>/);
  expect(packed.includes('NSAllowsLocalNetworking')).toBe(before.includes('NSAllowsLocalNetworking'));
  expect(withKeys(packed, true)).toBe(packed);
});

const SCENE = /import UIKit\s+import Capacitor\s+class SceneDelegate[\s\S]*?\n}\n/;
const template = gunzipSync(readFileSync('node_modules/@capacitor/cli/assets/ios-spm-template.tar.gz')).toString();

test.each([
  [
    'ios',
    guardIos,
    SCENE.exec(template)?.[0] ?? '',
    /^import WebKit$[\s\S]*rootViewController = MainViewController\(\)[\s\S]*^class MainViewController/m,
  ],
  ['android', guardAndroid, 'super.onCreate(savedInstanceState);\n', /^super\.onCreate.*$[\s\S]*removeJavascriptInterface/m],
])('a project keeps framed pages away from the phone, and is changed for that only once: %s', (name, guard, before, expected) => {
  const folder = mkdtempSync(join(tmpdir(), `${name}-`));
  const file = join(folder, 'start');
  writeFileSync(file, before);
  guard(file);
  const guarded = readFileSync(file, 'utf8');
  guard(file);
  const again = readFileSync(file, 'utf8');
  rmSync(folder, { recursive: true });
  expect(guarded).toMatch(expected);
  expect(again).toBe(guarded);
});
