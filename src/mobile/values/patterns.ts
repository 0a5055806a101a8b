// The forms that phone pages ask of identity numbers, web and e-mail addresses. Each text is read once from left to right.

/** The numbers for the letters A to Z, which tell where the person was registered. */
const PLACES = [10, 11, 12, 13, 14, 15, 16, 17, 34, 18, 19, 20, 21, 22, 35, 23, 24, 25, 26, 27, 28, 29, 32, 30, 31, 33];

/** Whether a text is an identity number of Taiwan, by its check digit. */
export function IDCheck(text: string): boolean {
  if (!/^[A-Z]\d{9}$/.test(text)) return false;
  const place = PLACES[text.charCodeAt(0) - 'A'.charCodeAt(0)];
  const digits = [Math.floor(place / 10), place % 10, ...Array.from(text.slice(1), Number)];
  const sum = digits.reduce((all, digit, i) => all + digit * (i && i < 10 ? 10 - i : 1), 0);
  return sum % 10 === 0;
}

const SCHEME = /^(?:(?:https?|ftp|rtsp|mms)?:\/\/)?/;
const USER = /^[\da-z_!~*'().&=+$%-]+(?::[\da-z_!~*'().&=+$%-]+)?$/;
const NUMBERED = /^\d{1,3}(?:\.\d{1,3}){3}$/;
const LABEL = /^[\da-z_!~*'()-]+$/;
const LAST_LABEL = /^[\da-z](?:[\da-z-]{0,61}[\da-z])?$/;
const PATH = /^(?:\/|(?:\/[\da-z_!~*'().;?:@&=+$,%#-]+)+\/?)?$/;

function isHost(host: string): boolean {
  const labels = host.split('.');
  const [top, last] = [labels.pop() ?? '', labels.pop() ?? ''];
  return NUMBERED.test(host) || (/^[a-z]{2,6}$/.test(top) && LAST_LABEL.test(last) && labels.every((label) => LABEL.test(label)));
}

/** Whether it is a web address in small letters, with or without its "http://". */
export function CheckURLFormat(text: string): boolean {
  const address = text.replace(SCHEME, '');
  const slash = address.indexOf('/');
  const [place, path] = slash < 0 ? [address, ''] : [address.slice(0, slash), address.slice(slash)];
  const at = place.indexOf('@');
  const [host, port, ...more] = place.slice(at + 1).split(':');
  const isPort = port === undefined || /^\d{1,4}$/.test(port);
  return (at < 0 || USER.test(place.slice(0, at))) && isHost(host) && isPort && !more.length && PATH.test(path);
}

const RUNS = /^[a-z\d]+(?:[_.-][a-z\d]+)*$/i;

/** Whether it is an e-mail address that ends in two or three letters. */
export function CheckEmailFormat(text: string): boolean {
  const [local, host = '', ...more] = text.split('@');
  const dot = host.lastIndexOf('.');
  return !more.length && RUNS.test(local) && RUNS.test(host.slice(0, Math.max(dot, 0))) && /^[a-z]{2,3}$/i.test(host.slice(dot + 1));
}
