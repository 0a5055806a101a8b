/*
 * Checks what textOf makes of plain texts and of formulas, which start with an equals sign. Each
 * case is read for the first of two rows, so fields come from that row alone while totals go over
 * both.
 */
import { expect, test } from 'vitest';
import { textOf } from './text.ts';

/**
 * TOWN is empty in one of the rows, which shows that totals skip such values: its count is 1, not
 * 2.
 */
const rows = [
  { NO: 24120, NAME: 'Steel square', 'Price (net)': 5, PRICE: 1234.5, SINCE: '2026-03-04T09:05:07', TOWN: null },
  { NO: 24121, NAME: 'A "B" + C', PRICE: 0.25, SINCE: '2025-12-31T00:00:00', 'Price (net)': null, TOWN: 'Bergen' },
];
const variables = { reportName: 'Prices', today: '2026-03-04T09:05:07', season: 'spring' };

// Only PRICE is given decimals, so NO stays 24120 without thousands; the average is 1234.75 / 2 =
// 617.375.
test.each([
  ['Plain + text', 'Plain + text'],
  ['="No. " + #NO', 'No. 24120'],
  ['=#PRICE', '1,234.50'],
  ['=#("PRICE","N0")', '1,235'],
  ['=#("NO","N2")', '24,120.00'],
  ['=#("TOWN","N2")', ''],
  ['=#("NAME","T10")', 'Steel squa'],
  ['=#SINCE', '2026-03-04 09:05'],
  ['=#("SINCE","yyyy/MM/dd hh:mm:ss")', '2026/03/04 09:05:07'],
  ['=#("TOWN","yyyy/MM/dd")', ''],
  ['=$reportName+", "+$today', 'Prices, 2026/03/04'],
  ['=$("today","yyyy/MM/dd hh:mm:ss")', '2026/03/04 09:05:07'],
  ['=@season', 'spring'],
  ['=Sum("PRICE")', '1,234.75'],
  ['=Avg("PRICE","N3")', '617.375'],
  ['=Count("TOWN")', '1'],
  ['=Max("NO")', '24121'],
  ['=Min("SINCE","yyyy/MM/dd")', '2025/12/31'],
  ['=Max("NAME")', 'Steel square'],
  ['=#GONE + $gone + Gone("NO") + Sum("GONE")', '#GONE$goneGone(NO)Sum(GONE)'],
  ['=Sum("NAME") + Avg("NAME","N2")', 'Sum(NAME)Avg(NAME)'],
  ['=#("Price (net)")', '5'],
])('%s reads "%s"', (value, text) => expect(textOf(value, { row: rows[0], rows, decimals: { PRICE: 2 } }, variables)).toBe(text));
