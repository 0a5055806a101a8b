/*
 * Tries the steps that prepare phone projects: `withKeys` on plist text in memory, `guardIos` and
 * `guardAndroid` on files in a temporary folder. The guard tests go through `guarded`, which
 * returns the files' new text and the remaining advice as one object, so that both can be compared
 * at once. Edits are run again on their own result, which must then stay as it is. The iPhone
 * cases start from the scene delegate in the installed Capacitor template, so the tests need
 * `node_modules` below the working directory.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gunzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { withKeys } from './projects.mjs';
import { guardAndroid, guardIos } from './startClass.mjs';

const plist = (...lines: string[]): string => `<plist version="1.0">\n<dict>\n${lines.join('\n')}\n</dict>\n</plist>\n`;
const CAMERA = '\t<key>NSCameraUsageDescription</key>\n\t<string>Our own words.</string>';
/**
 * Holds another key than the one that is added, so a test can tell whether the project's own
 * entries survive inside the same dict.
 */
const RULES = '\t<key>NSAppTransportSecurity</key>\n\t<dict>\n\t\t<key>NSAllowsLocalNetworking</key>\n\t\t<true/>\n\t</dict>';

test('an iPhone project gets the keys that it lacks, each once, and keeps its own', () => {
  const packed = withKeys(plist(CAMERA), false);
  expect(packed).toContain(CAMERA);
  expect(packed.match(/<key>NSCameraUsageDescription/g)).toHaveLength(1);
  // With the `s` flag the dots cross line breaks: the new key needs a text that isn't empty and
  // must stand before the dict that closes the plist.
  expect(packed).toMatch(/<key>NSMicrophoneUsageDescription<\/key>\s*<string>.+<\/string>.*<\/dict>\s*<\/plist>/s);
  expect(packed).not.toContain('NSAppTransportSecurity');
  expect(withKeys(packed, false)).toBe(packed);
});

test.each([
  ['no rules', plist()],
  ['rules of its own', plist(RULES)],
])('for a server at http, one with %s lets its pages ask there', (_name, before) => {
  const packed = withKeys(before, true);
  // The key must come first in the dict, so with `RULES` it has to be put before
  // `NSAllowsLocalNetworking`, not into a second dict.
  expect(packed).toMatch(/<key>NSAppTransportSecurity<\/key>\s*<dict>\s*<key>NSAllowsArbitraryLoadsInWebContent<\/key>\s*<true\/>/);
  expect(packed.includes('NSAllowsLocalNetworking')).toBe(before.includes('NSAllowsLocalNetworking'));
  expect(withKeys(packed, true)).toBe(packed);
});

/** Guards a project with these files; answers what they are then, with what is left to do by hand. */
function guarded(guard: (folder: string) => string, files: Record<string, string>): { left: string; [file: string]: string } {
  const folder = mkdtempSync(join(tmpdir(), 'project-'));
  for (const [file, text] of Object.entries(files)) writeFileSync(join(folder, file), text);
  // The folder's name is random; without the replacement the advice of two runs could never be
  // equal.
  const left = guard(folder).replace(folder, '…');
  // Reads just the files that were handed in, and must do so before the folder is removed.
  const now = Object.keys(files).map((file) => [file, readFileSync(join(folder, file), 'utf8')]);
  rmSync(folder, { recursive: true });
  return { ...Object.fromEntries(now), left };
}

/**
 * The lazy match ends at the first brace that begins a line, which closes the class, since the
 * braces within it are indented.
 */
const SCENE = /import UIKit\s+import Capacitor\s+class SceneDelegate[\s\S]*?\n}\n/;
/**
 * A tar archive holds its files uncompressed one after another, so once gunzipped it can be
 * searched as text without being unpacked.
 */
const template = gunzipSync(readFileSync('node_modules/@capacitor/cli/assets/ios-spm-template.tar.gz')).toString();
const scene = SCENE.exec(template)?.[0] ?? '';
const java = (body = '') => `public class MainActivity extends BridgeActivity {${body}}`;

test.each([
  [
    'SceneDelegate.swift',
    guardIos,
    scene,
    /^import WebKit$[\s\S]*rootViewController = MainViewController\(\)[\s\S]*^class MainViewController/m,
  ],
  [
    'MainActivity.java',
    guardAndroid,
    java('\nsuper.onCreate(state);\n'),
    /^super\.onCreate.*$[\s\S]*getBridge\(\).*removeJavascriptInterface.*;$/m,
  ],
  [
    'Start.kt',
    guardAndroid,
    'class Start : BridgeActivity() {\nsuper.onCreate(state)\n}',
    /^super\.onCreate.*$[\s\S]*bridge\?.*removeJavascriptInterface.*\)$/m,
  ],
])('a project keeps framed pages away from the phone, and is changed for that only once: %s', (file, guard, before, expected) => {
  const once = guarded(guard, { [file]: before });
  expect([once[file], once.left]).toEqual([expect.stringMatching(expected), '']);
  // The second run gets the first one's output; file and advice must both be equal.
  expect(guarded(guard, { [file]: once[file] })).toEqual(once);
});

// These texts name the base class as the type of a parameter or a variable, but don't inherit from
// it.
test.each([
  [
    'Printer.kt',
    guardAndroid,
    'Start.kt',
    'class Start : BridgeActivity() {\nsuper.onCreate(state)\n}',
    'class Printer(private val page: BridgeActivity)',
  ],
  ['Printer.swift', guardIos, 'SceneDelegate.swift', scene, 'class Printer {\nvar page: CAPBridgeViewController?\n}'],
])('a class that only uses the one that shows pages is left alone: %s', (other, guard, file, before, text) => {
  const { left, [other]: same } = guarded(guard, { [file]: before, [other]: text });
  expect([left, same]).toEqual(['', text]);
});

/** What stands in an advice between blank lines, put to the end of the class or of the file. */
const lines = (advice: string): string[] => advice.split(/\n\n(?! {4})/).filter((part) => /[{}]/.test(part));
test.each([
  ['MainActivity.java', guardAndroid, { 'MainActivity.java': java() }],
  ['MainActivity.kt', guardAndroid, { 'MainActivity.kt': 'class MainActivity : BridgeActivity() {}' }],
  [
    'FirmView.swift',
    guardIos,
    {
      'SceneDelegate.swift': guarded(guardIos, { 'SceneDelegate.swift': scene })['SceneDelegate.swift'].replace('= Main', '= Firm'),
      'FirmView.swift': 'class FirmView: CAPBridgeViewController {}',
    },
  ],
])('whoever has a start class of his own reads which lines are to stand in it: %s', (file, guard, files) => {
  const { left, ...same } = guarded(guard, files);
  expect(same).toEqual(files);
  expect(left).toContain(`Open …/${file}`);
  const [own, more = ''] = lines(left);
  // Follows the advice as a reader would: the first block goes into the class, a second one below
  // it. `replace` takes the first brace, which is the class's end because the bodies here are
  // empty.
  const text = `${files[file as keyof typeof files]}`.replace('}', `\n${own}\n}\n${more}`);
  expect(guarded(guard, { ...files, [file]: text }).left).toBe('');
});
