import { expect, test } from 'vitest';
import { replaceValue } from './reportValue';

test.each<[value: string, choice: [method?: string, name?: string, format?: string], result: string | undefined]>([
  ['', ['$', 'reportName'], '=$reportName'],
  ['=', ['#', 'NAME'], '=#NAME'],
  ['Item #1', ['$', 'today'], '="Item #1" + $today'],
  ['=$reportName', ['$', 'today'], '=$today'],
  ['="No. #1 " + #客戶 + $page', ['#', 'B'], '="No. #1 " + #B + $page'],
  ['="a"', ['#', 'B'], '="a" + #B'],
  ['=#A', [undefined, undefined, 'N2'], '=#("A","N2")'],
  ['=#("A","#,##0")', [undefined, undefined, ''], '=#A'],
  ['=#("A","#,##0")', ['Sum'], '=Sum("A","#,##0")'],
  ['=Sum("A","N2") + " (f)"', ['Avg'], '=Avg("A","N2") + " (f)"'],
  ['=Sum("A")', ['#', 'B'], '=#B'],
  ['=$page', ['Sum'], undefined],
  ['=$("today","T10")', ['Sum'], undefined],
  ['Total (A)', [undefined, undefined, 'N2'], undefined],
  ['', ['Sum'], undefined],
])('%s with %j', (value, choice, result) => expect(replaceValue(value, ...choice)).toBe(result));
