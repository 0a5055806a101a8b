// The menu as the device keeps it for a time without a network: for the user, database and solution that it was read for, and no other.
import { local, readRecord } from '../../platform/storage';
import { owner } from '../offline/owner';
import type { MenuItem } from '../server/system';

/** Answers what keeps the menu that is read now: another user may have come by the time that it is there. */
export function menuKeeper(): (items: readonly MenuItem[]) => void {
  const reader = owner();
  return (items) => {
    local.set('MainMenuOwner', reader);
    local.set('MainMenu', JSON.stringify(items));
  };
}

export const storedMenu = (): MenuItem[] => (local.get('MainMenuOwner') === owner() && readRecord<MenuItem[]>(local, 'MainMenu')) || [];
