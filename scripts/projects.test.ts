import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { guardIos, withKeys } from './projects.mjs';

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

test("an iPhone project starts with the controller that hears the app's own page alone, once", () => {
  const template = gunzipSync(readFileSync('node_modules/@capacitor/cli/assets/ios-spm-template.tar.gz')).toString();
  const folder = mkdtempSync(join(tmpdir(), 'scene-'));
  const scene = join(folder, 'SceneDelegate.swift');
  writeFileSync(scene, /import UIKit\s+import Capacitor\s+class SceneDelegate[\s\S]*?\n}\n/.exec(template)?.[0] ?? '');
  guardIos(scene);
  const guarded = readFileSync(scene, 'utf8');
  guardIos(scene);
  expect(readFileSync(scene, 'utf8')).toBe(guarded);
  rmSync(folder, { recursive: true });
  expect(guarded).toMatch(
    /^import WebKit$[\s\S]*rootViewController = MainViewController\(\)[\s\S]*^class MainViewController: CAPBridgeViewController/m,
  );
});
