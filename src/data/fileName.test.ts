/*
 * Checks the name under which a download is kept, given its address, media type and
 * Content-Disposition header. The rows cover which source wins, when the type decides the ending,
 * and how path parts, reserved signs and overlong names are cut down.
 */
import { expect, test } from 'vitest';
import { fileName } from './fileName';

const XLSX = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
/**
 * Gives one character for each UTF-8 byte, the form in which a header carries a name that is not
 * encoded.
 */
const bytes = (text: string): string => String.fromCharCode(...new TextEncoder().encode(text));

test.each([
  // address, type, header, name
  ['/WorkflowFiles/WorkFlow//offer%201.pdf', 'application/pdf', undefined, 'offer 1.pdf'],
  ['/WorkflowFiles/WorkFlow//%E5%A0%B1%E5%83%B9.pdf', 'application/octet-stream', null, '報價.pdf'],
  ['/handler/JqFileHandler.ashx?File=orders.xlsx', XLSX, undefined, 'orders.xlsx'],
  ['/file?q=8f2a.xlsx&n=Orders', XLSX, "attachment; filename*=UTF-8''%E8%A8%82%E5%96%AE.xlsx", '訂單.xlsx'],
  ['/file?q=8f2a&n=Orders', 'application/pdf; charset=x', undefined, 'Orders.pdf'],
  ['/file?q=8f2a&n=orders.html', XLSX, undefined, 'orders.xlsx'],
  ['/report.ashx', 'application/pdf', undefined, 'report.pdf'],
  ['/report.ashx', 'image/jpeg', 'inline; filename="a, b.JPEG"; size=3', 'a, b.JPEG'],
  ['/x', 'text/plain', 'attachment; filename=log.csv', 'log.csv'],
  ['/x', 'application/pdf', `attachment; filename=${bytes('報價')}.pdf`, '報價.pdf'],
  ['/x', 'application/pdf', 'attachment; filename="..\\..\\secret/../a%b#c?.pdf"', 'a_b_c_.pdf'],
  ['/x/..%2f..%2fetc', 'application/pdf', 'attachment; filename=".."', 'file.pdf'],
  ['/', 'application/octet-stream', undefined, 'file'],
  [`/${'報'.repeat(200)}.pdf`, 'application/pdf', undefined, `${'報'.repeat(80)}.pdf`],
])('%s as %s, named by %j, is kept as %s', (path, type, disposition, name) => {
  // A name in the header goes before the address, and 200 signs are cut to 80 with the ending
  // kept.
  expect(fileName(`https://erp.example.com${path}`, type, disposition)).toBe(name);
});
