// The fields of a log-on form as they go to the server.
import { secret } from '../../kit/encryption';
import { fieldOf } from '../fields';

/** Adds the fields `user`, `password` and `opassword` to the record, as the form has them. Phones put a blank behind a name that they complete. */
export function encryptData<T extends object>(record: T, form: HTMLElement): T & Record<string, string> {
  const fields: Record<string, string> = {};
  const user = fieldOf(form, 'user');
  const password = fieldOf(form, 'password');
  const old = fieldOf(form, 'opassword');
  if (user) fields.user = secret(user.value.trim());
  if (password) fields.password = fieldOf(form, 'rpassword')?.value || secret(password.value);
  if (old) fields.opassword = secret(old.value);
  return Object.assign(record, fields);
}
