// Who may come in, and who may use the design console.
import { today } from './clock.ts';
import type { Row } from './database.ts';

export type Barred = 'userNotFound' | 'userInactive' | 'userDisabled';

/** Why somebody stays outside, whatever the password. The last day of an account is still one of its days. */
export function barred(user?: Row): Barred | undefined {
  if (!user) return 'userNotFound';
  const { USERTYPE, EXPIRYDATE } = user;
  if (USERTYPE === 'V') return 'userInactive';
  return USERTYPE === 'X' || (EXPIRYDATE && `${EXPIRYDATE}` < today()) ? 'userDisabled' : undefined;
}

export const isDeveloper = (user?: Row): boolean => !barred(user) && ['S', 'C'].includes(`${user?.USERTYPE}`);
