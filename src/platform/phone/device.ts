// Who and where the phone is: its identifier, platform and language, and whether it has a network.
import type { DevicePlugin } from '@capacitor/device';
import type { ConnectionStatus, NetworkPlugin } from '@capacitor/network';
import { getRandomId } from '../address';
import { local } from '../storage';
import { type Bridge, pluginOf } from './bridge';
import type { Device, Language, Network } from './contract';

/**
 * Builds the device, language and network services, each on its plug-in where the bridge has one
 * and on the browser's own means otherwise. Identifier and network state are filled in by load(),
 * so that uuid and type() can be read without waiting; the language is asked for anew on each
 * call.
 */
const PLATFORMS: Record<string, string> = { android: 'Android', ios: 'iOS' };

/** A browser has no identifier of its own, so it keeps one. */
function browserId(): string {
  const id = local.get('browserID') || Array.from({ length: 4 }, getRandomId).join('');
  local.set('browserID', id);
  return id;
}

export function createDevice(bridge?: Bridge): Device & { load(): Promise<void> } {
  const plugin = pluginOf<DevicePlugin>(bridge, 'Device');
  const device = {
    uuid: '',
    platform: PLATFORMS[bridge?.getPlatform() ?? ''] ?? 'browser',
    async load() {
      // Written into the object that callers already hold, so a reference taken before load() sees
      // the identifier too. Until then it is ''.
      device.uuid = plugin ? (await plugin.getId()).identifier : browserId();
    },
  };
  return device;
}

export function createLanguage(bridge?: Bridge): Language {
  const plugin = pluginOf<DevicePlugin>(bridge, 'Device');
  return { preferred: async () => (plugin ? (await plugin.getLanguageTag()).value : navigator.language) };
}

export function createNetwork(bridge?: Bridge): Network & { load(): Promise<void> } {
  const plugin = pluginOf<NetworkPlugin>(bridge, 'Network');
  let known: string | undefined;
  const keep = ({ connected, connectionType }: ConnectionStatus): void => {
    // A lost connection counts as 'none' whatever type comes with it: { connected: false,
    // connectionType: 'wifi' } gives 'none'.
    known = connected ? connectionType : 'none';
  };
  plugin?.addListener('networkStatusChange', keep);
  return {
    // Before the first status the browser's flag decides, which tells online from offline but not
    // the kind of network.
    type: () => known ?? (navigator.onLine ? 'unknown' : 'none'),
    async load() {
      if (plugin) keep(await plugin.getStatus());
    },
  };
}
