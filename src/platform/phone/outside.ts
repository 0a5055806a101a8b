// What leaves the app: addresses in the phone's browser view, other apps, phone calls and text messages.
import type { AppLauncherPlugin } from '@capacitor/app-launcher';
import type { BrowserPlugin } from '@capacitor/browser';
import { callFrame } from '../windows';
import { type Bridge, pluginOf } from './bridge';
import type { Calls, InAppBrowser, Launcher } from './contract';

/**
 * Opens addresses through plug-ins on a phone, and by window.open or the page's location in a
 * browser. Calls and messages become tel: and sms: addresses, which go through the given launcher
 * whenever there is a bridge. Launching throws where no app takes the address, or where a browser
 * gets just a package name.
 */
export function createBrowser(bridge?: Bridge): InAppBrowser {
  const plugin = pluginOf<BrowserPlugin>(bridge, 'Browser');
  return {
    async open(address, options = '') {
      // Picks one entry from a comma-separated list: 'location=no,toolbarcolor=#fff' gives '#fff'.
      // Without the entry the colour stays undefined.
      const toolbarColor = /(?:^|,)toolbarcolor=([^,]+)/.exec(options)?.[1];
      const url = new URL(address, window.location.href).href;
      if (plugin) await plugin.open({ url, toolbarColor });
      else window.open(url, '_blank', 'noopener');
    },
    onClosed: (run) => void plugin?.addListener('browserFinished', run),
  };
}

export function createLauncher(bridge?: Bridge): Launcher {
  const plugin = pluginOf<AppLauncherPlugin>(bridge, 'AppLauncher');
  return {
    async launch(target) {
      const url = 'uri' in target ? target.uri : target.packageName;
      if (plugin) {
        const { completed } = await plugin.openUrl({ url });
        if (!completed) throw new Error(`No app for ${url}`);
      } else if ('uri' in target) window.open(url, '_blank', 'noopener');
      else throw new Error(`A browser cannot start ${url}`);
    },
  };
}

/**
 * Keeps digits and the dialling signs, so '+46 (8) 1-2' becomes '+46812'.
 */
const digits = (phoneNumber: string): string => phoneNumber.replace(/[^\d+*#,;]/g, '');

export function createCalls(bridge: Bridge | undefined, launcher: Launcher): Calls {
  const open = async (address: string): Promise<void> => {
    if (bridge) await launcher.launch({ uri: address });
    else {
      callFrame(window, 'agreeToLeave', true); // the page stays, though browsers take this for a way out of it
      window.location.href = address;
    }
  };
  // On iOS the text follows the number after '&', elsewhere after '?': sms:%2B46812&body=Hi
  // against sms:%2B46812?body=Hi.
  const joint = bridge?.getPlatform() === 'ios' ? '&' : '?';
  return {
    call: (phoneNumber) => open(`tel:${encodeURIComponent(digits(phoneNumber))}`),
    message: (phoneNumber, text) => open(`sms:${encodeURIComponent(digits(phoneNumber))}${joint}body=${encodeURIComponent(text)}`),
  };
}
