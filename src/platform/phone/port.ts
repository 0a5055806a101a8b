// All services of one window, with what must be known before its page starts.
import type { Bridge } from './bridge';
import { createCamera, createScanner } from './camera';
import type { Phone } from './contract';
import { createCredentials } from './credentials';
import { createDatabases } from './database';
import { createDevice, createLanguage, createNetwork } from './device';
import { createDialogs } from './dialogs';
import { createTransfer } from './files';
import { createLifeCycle } from './lifecycle';
import { createBrowser, createCalls, createLauncher } from './outside';
import { createContacts } from './people';
import { createPosition } from './position';
import { createPush } from './push';
import { createViewer } from './viewer';

/**
 * Makes the services of one window on the same bridge and joins those that need each other: push
 * messages read the device's identifier, calls go through the launcher, and the life cycle gets
 * the loading of device, network and credentials. When the app resumes, the network alone is
 * loaded again.
 */
export function createPhone(bridge?: Bridge): Phone {
  const device = createDevice(bridge);
  const network = createNetwork(bridge);
  const credentials = createCredentials(bridge);
  const launcher = createLauncher(bridge);
  // Each failure is caught and logged by itself. Without that, one rejected load() would reject
  // the whole, and the life cycle's ready listeners would not run.
  const load = () => Promise.all([device, network, credentials].map((service) => service.load().catch(console.error)));
  return {
    lifecycle: createLifeCycle(bridge, load, network.load),
    device,
    network,
    dialogs: createDialogs(bridge),
    language: createLanguage(bridge),
    credentials,
    databases: createDatabases(bridge),
    push: createPush(bridge, device),
    browser: createBrowser(bridge),
    launcher,
    camera: createCamera(bridge),
    scanner: createScanner(bridge),
    transfer: createTransfer(),
    viewer: createViewer(bridge),
    contacts: createContacts(bridge),
    calls: createCalls(bridge, launcher),
    position: createPosition(bridge),
  };
}
