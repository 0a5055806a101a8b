// The pages of the console's administration by their names.
import type { Call } from '../../handlers/call.ts';
import { inLanguage, languageOf } from '../../handlers/shell.ts';
import { menus, peoplePages } from './people.ts';
import { system, systemPages } from './system.ts';

const written: Record<string, string> = { ...peoplePages, ...systemPages };

/** Two of them depend on who asks, and on what is stored. */
export function administrationPage({ request }: Call, name: string): string | undefined {
  if (name === 'menus') return menus(Number(inLanguage(['0', '1', '2'], languageOf(request))));
  if (name === 'system') return system({});
  return written[name];
}
