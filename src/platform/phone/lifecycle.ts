// Ready, pause, resume and the back key. In a browser, hiding the page pauses it, and the Back button is the back key.
import type { AppPlugin } from '@capacitor/app';
import { type Bridge, pluginOf } from './bridge';
import type { LifeCycle, Unsubscribe } from './contract';

/** A service that does not answer in this time must not keep the app on its first screen. */
const PATIENCE = 5000;

type Run = () => void;

const listeners = () => {
  const all = new Set<Run>();
  return {
    add(run: Run): Unsubscribe {
      all.add(run);
      return () => all.delete(run);
    },
    run(): void {
      for (const one of [...all]) one();
    },
  };
};

const documentReady = (): Promise<void> =>
  new Promise((done) => {
    if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', () => done(), { once: true });
    else done();
  });

const patience = (): Promise<void> => new Promise((done) => setTimeout(done, PATIENCE));

/**
 * The page puts an entry of its own on the browser's history. The Back button then leads to a marked entry below it,
 * and the page puts it back for the next press; a link to a place on the page makes an entry without a mark.
 */
function catchBack(run: Run): void {
  const mark = (back: 'here' | 'below'): void => window.history.replaceState({ back }, '');
  const stand = (): void => {
    mark('below');
    window.history.pushState({ back: 'here' }, '');
  };
  if (window.history.state?.back !== 'here') stand();
  window.addEventListener('popstate', ({ state }) => {
    if (state?.back === 'below') stand();
    if (state?.back) run();
    else mark('here');
  });
}

/** `load` fetches what must be known before the page starts; `refresh` what may have changed while it was away. */
export function createLifeCycle(bridge: Bridge | undefined, load: () => Promise<unknown>, refresh: () => Promise<unknown>): LifeCycle {
  const app = pluginOf<AppPlugin>(bridge, 'App');
  const ready = listeners();
  const pause = listeners();
  const resume = listeners();
  const back = listeners();
  let isReady = false;
  let catching = false;

  Promise.all([documentReady(), Promise.race([load(), patience()])]).then(() => {
    isReady = true;
    ready.run();
  });
  const resumed = (): void => {
    Promise.race([refresh(), patience()]).then(resume.run);
  };
  if (app) {
    app.addListener('pause', pause.run);
    app.addListener('resume', resumed);
  } else {
    document.addEventListener('visibilitychange', () => (document.hidden ? pause.run() : resumed()));
  }
  return {
    ready: (run) => (isReady ? run() : void ready.add(run)),
    onPause: pause.add,
    onResume: resume.add,
    onBackButton(run) {
      if (!catching) {
        catching = true;
        if (app) app.addListener('backButton', back.run);
        else catchBack(back.run);
      }
      return back.add(run);
    },
    exit() {
      if (app) app.exitApp().catch(console.error);
      else {
        window.close(); // only windows that a script opened close this way
        window.location.replace('about:blank');
      }
    },
  };
}
