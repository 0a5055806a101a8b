// Who may come in, and who may use the design console.
import { today } from './clock.ts';

/** What decides of a row of users. */
interface Account {
  USERTYPE?: unknown;
  EXPIRYDATE?: unknown;
}

export type Barred = 'userNotFound' | 'userInactive' | 'userDisabled';

/** Why somebody stays outside, whatever the password. The last day of an account is still one of its days. */
export function barred(user?: Account): Barred | undefined {
  if (!user) return 'userNotFound';
  const { USERTYPE, EXPIRYDATE } = user;
  if (USERTYPE === 'V') return 'userInactive';
  return USERTYPE === 'X' || (EXPIRYDATE && `${EXPIRYDATE}` < today()) ? 'userDisabled' : undefined;
}

export const isDeveloper = (user?: Account): boolean => !barred(user) && ['S', 'C'].includes(`${user?.USERTYPE}`);
