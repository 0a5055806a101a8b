// Keeps the pages in the app's frames, foreign ones among them, away from the phone. The class that the app starts with does that. A firm may
// have one of its own: where that can't be changed from here, its developers are told what to put there.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { edit } from './edit.mjs';

/** The files of a project's own classes, with their texts. */
const sourcesIn = (folder) =>
  readdirSync(folder, { recursive: true })
    .filter((name) => /\.(java|kt|swift)$/.test(name))
    .map((name) => [join(folder, name), readFileSync(join(folder, name), 'utf8')]);

/** The file of a class that shows pages by the runtime's `base`, without what is to be in it. */
function findOpen(folder, base, guard) {
  const sources = sourcesIn(folder);
  const isSafe = ([, text]) => text.includes(guard);
  const shows = sources.filter(([, text]) => base.test(text));
  if (!shows.length && !sources.some(isSafe)) return [`the file of the class in ${folder} that your app starts with`, ''];
  return shows.find((source) => !isSafe(source));
}

const advice = (file, danger, change) => `
Do not build the app yet: ${danger}.
Your own start class has to prevent that. Open ${file}
and ${change}

Then run this command again. Its other work is done.`;

/** The runtime itself hears only the app's own page, but for this. */
const COOKIES = 'removeJavascriptInterface("CapacitorCookiesAndroidInterface")';
const WHY = "// The pages in the app's frames, foreign ones among them, could set the server's cookies by it.";

/** What stands around that in each language, and how the method begins in which it stands. */
const languages = {
  java: ['if (getBridge() != null) getBridge().getWebView().', ';', '@Override\n    protected void onCreate(android.os.Bundle state) {'],
  kt: ['bridge?.webView?.', '', 'override fun onCreate(state: android.os.Bundle?) {'],
};

/** Projects that were made before this get it, too. Answers what is left to do by hand. */
export function guardAndroid(folder) {
  const [file, text] = findOpen(folder, /class \w+[\s()]*(extends|:)\s*[\w.]*BridgeActivity\b/, 'removeJavascriptInterface') ?? [];
  if (!file) return '';
  const [before, end, method] = languages[/\.kt$/.test(file) ? 'kt' : 'java'];
  const guard = `\n        ${WHY}\n        ${before}${COOKIES}${end}`;
  const started = /super\.onCreate\(\w+\);?/;
  if (!started.test(text)) {
    const change = `put this into the class:\n\n    ${method}\n        super.onCreate(state)${end}${guard}\n    }`;
    return advice(file, "pages of other sites that it shows could set your server's cookies", change);
  }
  edit(file, [started, `$&${guard}`]);
  return guardAndroid(folder); // there may be others
}

const LOADED = `    override func capacitorDidLoad() {
        let calls = webView?.configuration.userContentController
        calls?.removeScriptMessageHandler(forName: "bridge")
        calls?.add(self, name: "bridge")
    }
`;
const HEARD = `    func userContentController(_ calls: WKUserContentController, didReceive message: WKScriptMessage) {
        guard message.frameInfo.isMainFrame, let runtime = bridge as? CapacitorBridge else { return }
        runtime.webViewDelegationHandler.userContentController(calls, didReceive: message)
    }
}
`;
const IOS_PAGE = `
/// Only the app's own page may call the phone. The runtime would hear the pages in its frames as well, foreign ones among them,
/// and writes their words into a script that it runs in the app's page.
class MainViewController: CAPBridgeViewController, WKScriptMessageHandler {
${LOADED}
${HEARD}`;

const PLAIN = '= CAPBridgeViewController()';

/** As `guardAndroid`. */
export function guardIos(folder) {
  const [scene, start] = sourcesIn(folder).find(([, text]) => text.includes(PLAIN)) ?? [];
  const page = [
    ['import Capacitor', 'import Capacitor\nimport WebKit'],
    [/$/, IOS_PAGE],
  ];
  if (scene) edit(scene, [PLAIN, '= MainViewController()'], ...(start.includes('class MainViewController') ? [] : page));
  const [file, text] = findOpen(folder, /class \w+\s*: *CAPBridgeViewController\b/, 'removeScriptMessageHandler') ?? [];
  if (!file) return '';
  const name = /class (\w+)\s*: *CAPBridgeViewController\b/.exec(text)?.[1] ?? 'YourClass';
  const change = `put this into the class, or its three lines into the capacitorDidLoad that is there:

${LOADED}
and this at the end of the file:

import WebKit

extension ${name}: WKScriptMessageHandler {
${HEARD}`;
  return advice(file, 'pages of other sites that it shows could use the phone as the app itself does', change.trimEnd());
}
