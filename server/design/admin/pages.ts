// The pages of the console's administration by their names.
import type { Call } from '../../handlers/call.ts';
import { systemConnection } from '../connections.ts';
import { captionColumn } from '../menuEntries.ts';
import { cloud, databases, system } from './databases.ts';
import { peoplePages } from './people.ts';
import { systemPages } from './system.ts';
import { menus, organisation } from './trees.ts';

const written: Record<string, string> = { ...peoplePages, organisation, databases, cloud, ...systemPages };

/** Two of them depend on who asks, and on what is stored. */
export function administrationPage({ request, world }: Call, name: string): string | undefined {
  if (name === 'menus') return menus(captionColumn(request));
  if (name === 'system') return system({ ...systemConnection(world) });
  return written[name];
}
