// The forms of e-mail and web addresses. Each is read once from left to right, so that a long text takes no longer than its length.

const WIDE = '\\u00a0-\\ud7ff\\uf900-\\ufdcf\\ufdf0-\\uffef';
const LETTER = new RegExp(`^[a-z${WIDE}]$`, 'i');
const EDGE = new RegExp(`^[a-z0-9${WIDE}]$`, 'i');
const INNER = new RegExp(`^[-a-z0-9._~${WIDE}]*$`, 'i');
const ATOM = new RegExp(`^[a-z0-9!#$%&'*+/=?^_\`{|}~${WIDE}-]+$`, 'i');

/**
 * Labels may hold dots themselves, so a domain is judged by its ends: it begins with a letter or digit, and behind some dot that
 * follows a letter or digit stands a last label between two letters.
 */
function isDomain(text: string): boolean {
  const domain = text.endsWith('.') ? text.slice(0, -1) : text;
  if (!INNER.test(domain) || !EDGE.test(domain[0] ?? '') || !LETTER.test(domain[domain.length - 1])) return false;
  for (let dot = domain.indexOf('.'); dot > 0; dot = domain.indexOf('.', dot + 1)) {
    if (EDGE.test(domain[dot - 1]) && LETTER.test(domain[dot + 1] ?? '')) return true;
  }
  return false;
}

const BLANKS = '(?:[ \\t]*\\r\\n)?[ \\t]+';
const PLAIN = `[\\x01-\\x08\\x0b\\x0c\\x0e-\\x1f\\x7f\\x21\\x23-\\x5b\\x5d-\\x7e${WIDE}]`;
const ESCAPED = `\\\\[\\x01-\\x09\\x0b\\x0c\\x0d-\\x7f${WIDE}]`;
const NEXT_QUOTED = new RegExp(`(?:${BLANKS})?(?:${PLAIN}|${ESCAPED})`, 'y');
const CLOSING = new RegExp(`(?:${BLANKS})?"$`, 'y');

function isQuoted(text: string): boolean {
  if (!text.startsWith('"')) return false;
  let at = 1;
  for (;;) {
    NEXT_QUOTED.lastIndex = at;
    const found = NEXT_QUOTED.exec(text);
    if (!found) break;
    at += found[0].length;
  }
  CLOSING.lastIndex = at;
  return CLOSING.test(text);
}

export function isEmail(text: string): boolean {
  const at = text.lastIndexOf('@');
  if (at < 1) return false;
  const local = text.slice(0, at);
  return isDomain(text.slice(at + 1)) && (local.split('.').every((atom) => ATOM.test(atom)) || isQuoted(local));
}

const ESCAPE = /%[\da-f]{2}/gi;
const USER = new RegExp(`^[-a-z0-9._~!$&'()*+,;=:${WIDE}]*$`, 'i');
const PATH = new RegExp(`^[-a-z0-9._~!$&'()*+,;=:@/${WIDE}]*$`, 'i');
const QUERY = new RegExp(`^[-a-z0-9._~!$&'()*+,;=:@/?\\ue000-\\uf8ff${WIDE}]*$`, 'i');
const FRAGMENT = new RegExp(`^[-a-z0-9._~!$&'()*+,;=:@/?${WIDE}]*$`, 'i');

const made = (of: RegExp, text: string): boolean => of.test(text.replace(ESCAPE, ''));

const isNumbered = (host: string): boolean => {
  const parts = host.split('.');
  return parts.length === 4 && parts.every((part) => /^(0|[1-9]\d{0,2})$/.test(part) && Number(part) < 256);
};

/** The text up to the first of the signs, and the rest with it. */
const cut = (text: string, signs: RegExp): [string, string] => {
  const at = text.search(signs);
  return at < 0 ? [text, ''] : [text.slice(0, at), text.slice(at)];
};

export function isUrl(text: string): boolean {
  const scheme = /^(?:https?|ftp):\/\//i.exec(text)?.[0];
  if (!scheme) return false;
  const [front, fragment] = cut(text.slice(scheme.length), /#/);
  const [address, query] = cut(front, /\?/);
  const [authority, path] = cut(address, /\//);
  const user = authority.indexOf('@');
  const [host] = cut(authority.slice(user + 1), /:\d*$/);
  return (
    (user < 0 || made(USER, authority.slice(0, user))) &&
    (isNumbered(host) || isDomain(host)) &&
    !path.startsWith('//') &&
    made(PATH, path) &&
    made(QUERY, query) &&
    made(FRAGMENT, fragment.slice(1))
  );
}
