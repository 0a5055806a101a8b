// Date texts of the main page's functions; none of their numbers has leading zeros.

export function getNow(now = new Date()): string {
  const date = [now.getFullYear(), now.getMonth() + 1, now.getDate()].join('-');
  return `${date} ${[now.getHours(), now.getMinutes(), now.getSeconds()].join(':')}`;
}

export const todayString = (now = new Date()): string => `-${now.getFullYear()}${now.getMonth() + 1}${now.getDate()}`;
