// The app's first page: waits for the phone, then finds out where its user can go on.
import { isKnown, knownUser } from '../../data/user';
import { fetchAhead } from '../../kit/ahead';
import { textTag } from '../../platform/language';
import { ifItStays } from '../../platform/leaving';
import { isOnline, phone } from '../../platform/phone';
import { baseAddress } from '../../platform/settings';
import { local } from '../../platform/storage';
import { askToExit } from '../exit';
import { leaveFor, MAIN } from '../session/pages';
import { reportWebServer } from './dialogs';
import { checkVersion } from './version';

const PROBE_TIME = 30_000;

/** Any answer will do: one that leads on, and also one that this page may not read because it comes from another site. */
async function probe(): Promise<void> {
  const isOwnSite = baseAddress().startsWith(window.location.origin);
  const control = new AbortController();
  const timer = window.setTimeout(() => control.abort(), PROBE_TIME);
  try {
    const manner: RequestInit = isOwnSite ? { redirect: 'manual' } : { mode: 'no-cors' };
    await fetch(baseAddress(), { ...manner, cache: 'no-store', signal: control.signal });
  } finally {
    window.clearTimeout(timer);
  }
}

async function setLanguage(): Promise<void> {
  try {
    window.setLocale(textTag(await phone().language.preferred()));
  } catch {
    window.gettingPreferredLanguageError();
  }
}

async function onDeviceReady(): Promise<void> {
  const { lifecycle, device, viewer } = phone();
  lifecycle.onBackButton(askToExit);
  viewer.forget().catch(console.error);
  setLanguage();
  local.set('uuid', device.uuid);
  local.set('platform', device.platform);
  if (!isOnline()) {
    local.remove('onLineState');
    if (isKnown(knownUser())) leaveFor(MAIN);
    return;
  }
  if (!isKnown(knownUser())) void fetchAhead();
  try {
    await probe();
  } catch {
    return ifItStays(reportWebServer);
  }
  local.set('onLineState', 'true');
  await checkVersion(device);
}

export const startStartPage = (): void => phone().lifecycle.ready(onDeviceReady);
