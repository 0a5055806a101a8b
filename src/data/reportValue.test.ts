/*
 * Runs `replaceValue` and `readValue` over tables of cases, so that writing a choice into a value
 * and splitting a value into terms are held to the same syntax.
 */
import { expect, test } from 'vitest';
import { readValue, replaceValue, type Term } from './reportValue';

// Each choice is spread into `replaceValue`: undefined keeps that part of the term, an empty
// format removes it. A reference wins over an earlier call, so "N2" on `=Sum("A") + #B` lands on
// `#B`. The result is undefined where a total meets a variable, or where there is no term to
// supply the name.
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
  ['=Sum("A") + #B', [undefined, undefined, 'N2'], '=Sum("A") + #("B","N2")'],
  ['=#Order Date', [undefined, undefined, 'T10'], '=#("Order Date","T10")'],
  ['=#A', ['#', 'Preis €'], '=#("Preis €")'],
  ['=#("Total (net)")', [undefined, undefined, 'N2'], '=#("Total (net)","N2")'],
  ['=#("Total (net)","N2")', [undefined, undefined, ''], '=#("Total (net)")'],
  ['=#("Total (net)")', ['Sum'], '=Sum("Total (net)")'],
  ['Pipe 5" ', ['#', '3"'], '="Pipe 5"" " + #("3""")'],
  ['="Pipe 5"" " + #("3""")', ['#', 'A'], '="Pipe 5"" " + #A'],
  ['=$page', ['Sum'], undefined],
  ['=$("today","T10")', ['Sum'], undefined],
  ['Total (A)', [undefined, undefined, 'N2'], undefined],
  ['', ['Sum'], undefined],
])('%s with %j', (value, choice, result) => expect(replaceValue(value, ...choice)).toBe(result));

// A plus sign within quotes belongs to the text, and an unquoted name keeps its inner blanks but
// ends before the plus. Without a leading "=" the whole value is one text, even `5 + #A`. In
// `="open` the unclosed quote is skipped and the rest read as plain text.
test.each<[value: string, terms: Term[]]>([
  ['=', []],
  ['5 + #A', [{ text: '5 + #A' }]],
  ['="No. + "+#客戶 +$page', [{ text: 'No. + ' }, { method: '#', name: '客戶' }, { method: '$', name: 'page' }]],
  ['=$("today","yyyy/MM/dd hh:mm:ss")+""', [{ method: '$', name: 'today', format: 'yyyy/MM/dd hh:mm:ss' }, { text: '' }]],
  [
    '=Sum("A B", "#,##0") + @x',
    [
      { method: 'Sum', name: 'A B', format: '#,##0' },
      { method: '@', name: 'x' },
    ],
  ],
  ['= #Order Date + 5 % + (open', [{ method: '#', name: 'Order Date' }, { text: '5 %' }, { text: '(open' }]],
  ['="5"" "+#("3""", "N2")+""', [{ text: '5" ' }, { method: '#', name: '3"', format: 'N2' }, { text: '' }]],
  ['="open', [{ text: 'open' }]],
])('%s is read', (value, terms) => expect(readValue(value)).toEqual(terms));
