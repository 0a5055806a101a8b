// Texts on their way to the server or to a code.

/** A text as its UTF-8 bytes, one character for each, as the renderer of QR codes takes it. */
export function utf16to8(text: string): string {
  let bytes = '';
  for (let at = 0; at < text.length; at++) {
    const code = text.charCodeAt(at);
    const last = 128 | (code & 63);
    if (code > 0 && code < 128) bytes += text[at];
    else if (code > 2047) bytes += String.fromCharCode(224 | (code >> 12), 128 | ((code >> 6) & 63), last);
    else bytes += String.fromCharCode(192 | (code >> 6), last);
  }
  return bytes;
}

const QUESTION = 'gimonnhu';

/** A remark for an address, in which a question mark travels as a word; without the flag that word becomes one again. */
export function convertRemark<T extends string | null | undefined>(remark: T, hide?: boolean): T | string {
  if (remark === null || remark === undefined) return remark;
  return encodeURIComponent(hide ? remark.replace(/\?/g, QUESTION) : remark.replace(/gimonnhu/g, '?'));
}

/** Conditions of most reads travel without white space; the server puts it back. */
export const markSpaces = (whereString: string): string => whereString.replace(/\s/g, 'markspace');
