// The settings of the push service, orvoApp.xml, kept for the sending of push messages.
import { type CredentialName, phone } from '../platform/phone';
import { send } from '../platform/requests';
import { local } from '../platform/storage';

const SECRETS: readonly CredentialName[] = ['server_api_key', 'p12_file_password'];
const OPEN = ['sender_id', 'p12_file_path', 'apn_acvive', 'apn_type', 'gcm_active'];

/** All settings by name, or undefined when the file is damaged or lacks one. */
function readSettings(xml: string): Map<string, string> | undefined {
  const file = new DOMParser().parseFromString(xml, 'text/xml');
  const settings = new Map<string, string>();
  for (const name of [...SECRETS, ...OPEN]) {
    const [element] = file.getElementsByTagName(name);
    if (element) settings.set(name, element.textContent ?? '');
  }
  const complete = settings.size === SECRETS.length + OPEN.length;
  return complete && !file.getElementsByTagName('parsererror').length ? settings : undefined;
}

/** The two secrets go into the phone's protected store. Neither they nor the file's text are ever logged. */
function keep(settings: Map<string, string>): void {
  for (const name of SECRETS) {
    const { credentials } = phone();
    const kept = credentials.set(name, settings.get(name) ?? '');
    kept.catch(() => console.error(`The phone's protected store did not take "${name}".`));
  }
  for (const name of OPEN) local.set(name, settings.get(name) ?? '');
}

/** `success` runs once all settings are there and kept. */
export function loadSettings(address: string, success: () => void): void {
  send(
    address,
    {},
    {
      method: 'GET',
      success(xml) {
        const settings = readSettings(xml);
        if (!settings) return console.error('orvoApp.xml lacks a setting: this phone gets no push messages.');
        keep(settings);
        success();
      },
      failure: ({ status }) => console.error(`orvoApp.xml cannot be read (${status}): this phone gets no push messages.`),
    },
  );
}
