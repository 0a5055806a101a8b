// The phone's half of the runtime: its own bridge script in the app's pages, and played plug-ins that answer it.
import { readFileSync } from 'node:fs';
import type { BrowserContext, Page } from 'playwright';

/** What each method answers, or a function of its options that does; what that throws refuses the call. */
export type Plugin = Record<string, unknown>;
export type Plugins = Record<string, Plugin>;

/** A call as the bridge script writes it. */
interface Call {
  callbackId: string;
  pluginId: string;
  methodName: string;
  options: Record<string, unknown>;
}

const BRIDGE = readFileSync('node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js', 'utf8');

/** Runs in each frame of the app's origin, as the runtime's own start script does. */
const startScript = (origin: string, plugins: Plugins): string => `if (location.origin === '${origin}') {
  window.WEBVIEW_SERVER_URL = '${origin}';
  window.Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {} };
  window.androidBridge = {
    postMessage: (call) => void window.toPhone(call).then((answer) => answer && window.androidBridge.onmessage({ data: answer })),
  };
  ${BRIDGE}
  for (const [name, methods] of ${JSON.stringify(Object.entries(plugins).map(([name, plugin]) => [name, Object.keys(plugin)]))}) {
    const plugin = { addListener: (event, run) => Capacitor.addListener(name, event, run) };
    for (const method of methods) plugin[method] = (options) => Capacitor.nativePromise(name, method, options);
    Capacitor.Plugins[name] = plugin;
  }
}`;

const answerTo = ({ callbackId, pluginId, methodName }: Call, answer: object): string =>
  JSON.stringify({ callbackId, pluginId, methodName, ...answer });

async function run(call: Call, method: unknown): Promise<string> {
  try {
    const data = typeof method === 'function' ? await method(call.options) : method;
    return answerTo(call, { save: false, success: true, data: data ?? {} });
  } catch (error) {
    const { message, code } = error as { message: string; code?: string };
    return answerTo(call, { save: false, success: false, error: { message, code } });
  }
}

export async function playBridge(context: BrowserContext, origin: string, plugins: Plugins) {
  const asked: Call[] = [];
  /** Also those of former pages, which the bridge script no longer knows. */
  const listening: Call[] = [];
  // As on a phone, frames have plug-ins that never answer.
  await context.exposeBinding('toPhone', ({ frame }, text: string) => {
    const call = JSON.parse(text) as Call;
    if (frame.parentFrame()) return undefined;
    if (call.methodName === 'addListener') return void listening.push(call);
    asked.push(call);
    return run(call, plugins[call.pluginId]?.[call.methodName]);
  });
  await context.addInitScript(startScript(origin, plugins));
  return {
    /** The options of all calls of a method, such as "Camera.getPhoto". */
    calls: <T = Record<string, unknown>>(method: string): T[] =>
      asked.filter(({ pluginId, methodName }) => `${pluginId}.${methodName}` === method).map(({ options }) => options as T),
    async tell(page: Page, plugin: string, event: string, data: object): Promise<void> {
      const heard = listening.filter(({ pluginId, options }) => pluginId === plugin && options.eventName === event);
      const answers = heard.map((call) => answerTo(call, { save: true, success: true, data }));
      await page.evaluate((all) => {
        const { androidBridge } = window as unknown as { androidBridge: { onmessage(event: { data: string }): void } };
        for (const one of all) androidBridge.onmessage({ data: one });
      }, answers);
    },
  };
}
