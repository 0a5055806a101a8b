// What becomes of a page's words and numbers before the library draws them.
import { describe, expect, test } from 'vitest';
import type { BarSettings } from '../../kit/chartSettings';
import { axesOf, barsOf, captionsOf, labelsOf, linesOf, markerOf } from './axes';
import { gaugeOf, scaleOf } from './gauge';
import { surround } from './legend';
import { type Look, numberOf } from './look';
import { pieOf } from './pie';

/**
 * The colours are plain words, and there are only two for series, as the code starts over at the
 * end of that list.
 */
const look: Look = {
  font: 'sans-serif',
  ink: 'ink',
  soft: 'soft',
  line: 'line',
  paper: 'paper',
  colours: ['blue', 'green'],
  // Every character is 7 wide, and the size and weight that some callers pass are ignored, so each
  // expected line break below can be counted by hand.
  widthOf: (text) => text.length * 7,
};
/**
 * Half of the height, 150, is the largest radius that the pie tests expect.
 */
const room = { width: 600, height: 300 };
const box = { top: 0, right: 0, bottom: 0, left: 0 };

// JavaScript's own Number() would make 0 of an empty string and 1 of true; both have to come out
// as undefined here, so that a blank cell isn't drawn as a value.
test.each([
  [12.5, 12.5],
  ['12.5', 12.5],
  [0, 0],
  ['-3', -3],
  ...['', ' ', 'abc', '1,5', null, undefined, Number.NaN, Number.POSITIVE_INFINITY, true, {}].map((value) => [value, undefined]),
])('%j is the number %j', (value, number) => expect(numberOf(value)).toBe(number));

describe('a legend', () => {
  const names = ['North', 'South', 'West'];
  // The widest name, "North", takes 19 + 35 = 54. That is within 30% of 600, so a legend may stand
  // at the side: three rows take 3 * 26 - 10 = 68, and the middle is (300 - 68) / 2 = 116. In 170
  // pixels 54 is more than the 51 allowed, and the names need two lines of 42 in all, hence 300 -
  // 42 = 258.
  test.each([
    // location, placement, width: which side of the drawing it takes, where it stands
    ['ne', 'outsideGrid', 600, 'right', ['vertical', 'right', 0]],
    ['W', 'outside', 600, 'left', ['vertical', 'left', 116]],
    ['ne', 'insideGrid', 600, '', ['vertical', 'right', 0]],
    ['s', 'outside', 600, 'bottom', ['horizontal', 'center', 284]],
    ['n', undefined, 600, 'top', ['horizontal', 'center', 0]],
    [undefined, undefined, 600, 'bottom', ['horizontal', 'center', 284]],
    ['somewhere', 'beside', 600, 'bottom', ['horizontal', 'center', 284]],
    // There is no room beside or inside a narrow drawing.
    ['ne', 'outside', 170, 'top', ['horizontal', 'center', 0]],
    ['se', 'inside', 170, 'bottom', ['horizontal', 'center', 258]],
  ])('at %j, %j in %i pixels', (location, placement, width, side, stands) => {
    const { box, legend } = surround({ legend: { location, placement } }, names, { width, height: 300 }, look);
    // Only sides with a size above 0 are listed, so an inside legend has to give an empty list.
    expect(Object.entries(box).flatMap(([name, size]) => (size ? [name] : []))).toEqual(side ? [side] : []);
    expect([legend.orient, legend.left, legend.top]).toEqual(stands);
  });

  test('leaves the drawing its room, however many names there are, and is left out when nobody wants it', () => {
    // At the side 80 rows of 26 would be far higher than the drawing. Below it three names fit in
    // a line, and 27 lines exceed 40% of the height, so the legend turns pages in a single line.
    const many = Array.from({ length: 80 }, (_, i) => `Product ${i}`);
    const { box, legend } = surround({ title: 'All', legend: { location: 'e' } }, many, { width: 340, height: 300 }, look);
    expect(legend.type).toBe('scroll');
    expect(box.top + box.bottom).toBeLessThan(80);
    // Without a legend setting the names must not take any room, though the legend's option is
    // still returned with show off.
    expect(surround({}, many, room, look)).toMatchObject({ box: { bottom: 0 }, legend: { show: false }, title: { show: false } });
  });
});

describe('a pie', () => {
  // "B" has no number and "C" a negative one; both keep their place in the row, so indexes still
  // match the points.
  const points = [['A', '30'], ['B', 'none'], ['C', -5], ['D', 70]]; // biome-ignore format: a row
  const drawn = (settings: object) => pieOf(points, { renderer: 'pie', ...settings }, room, box, look);
  // Calls the formatter as the library would, with a percentage that has to be rounded: 29.6 is
  // written as 30%.
  const labelOf = (settings: object, dataIndex: number): string =>
    (drawn({ hasLabels: true, ...settings }).label as { formatter(point: object): string }).formatter({ dataIndex, percent: 29.6 });

  test('has a gap where a value is no size, and is as wide as it is told where there is room', () => {
    expect(drawn({}).data?.map((slice) => (slice as { value?: number }).value)).toEqual([30, undefined, undefined, 70]);
    // A diameter of 200 gives the radius 100; 900 is held to the 150 that the room allows, which
    // is also what a pie without a diameter gets.
    expect([drawn({ diameter: 200 }).radius, drawn({ diameter: 900 }).radius, drawn({}).radius]).toEqual([100, 150, 150]);
  });

  test.each([
    [{ labels: 'percent' }, '30%'],
    [{ labels: 'key' }, 'B'],
    [{ labels: ['one', 'two'] }, 'two'],
    [{ labels: 'strange' }, '30%'],
  ])('with %j', (settings, text) => expect(labelOf(settings, 1)).toBe(text));
});

describe('lines and bars', () => {
  // Capitals don't matter, and a style that is unknown or missing becomes the filled circle.
  test.each([
    ['circle', 'circle', false],
    ['filledCircle', 'circle', true],
    ['square', 'rect', false],
    ['filledSquare', 'rect', true],
    ['diamond', 'diamond', false],
    ['unknown', 'circle', true],
    [undefined, 'circle', true],
  ])('marker %j', (style, symbol, isFilled) => expect(markerOf(style)).toEqual({ symbol, isFilled }));

  test('what is no number leaves a gap', () => {
    // A missing label gets a number, counted from 1, while null stays an empty caption.
    const series = [{ label: 'Sum' }, {}, { label: null }];
    const bars: BarSettings = { renderer: 'bars', series, categories: ['a', 'b', 'c'] };
    const points = [[1, 'x', null], ['2', '', 3]]; // biome-ignore format: a row
    expect(barsOf(points, bars, 300, look).map(({ data }) => data)).toEqual([[1, '-', '-'], [2, '-', 3]]); // biome-ignore format: a row
    const [line] = linesOf(points, { ...bars, renderer: 'lines' }, look);
    // The first and last points are wrapped in objects because their labels lean inwards; the one
    // between stays a bare value.
    expect(line.data).toEqual([expect.objectContaining({ value: 1 }), '-', expect.objectContaining({ value: '-' })]);
    expect(captionsOf(bars)).toEqual(['Sum', 'Series 2', '']);
  });

  // The gap is the smaller of the setting and 30% of the width shared among the groups: 90 / 5 =
  // 18 is held to 10, and 90 / 60 = 1.5 stays.
  test.each([
    [5, 10],
    [60, 1.5],
  ])('%i groups of bars in 300 pixels stand %f apart', (count, apart) => {
    const settings: BarSettings = { renderer: 'bars', series: [], categories: Array(count).fill(''), gap: 10 };
    expect(barsOf([[]], settings, 300, look)[0].barCategoryGap).toBe(apart);
  });

  test('the values of bars begin at nothing, or at the lowest one below that', () => {
    // The axis gets a function for its minimum, which the library calls with the lowest value;
    // here it is called directly.
    const { min } = axesOf({ renderer: 'bars', series: [], categories: [] }, room, box, look).yAxis as { min(of: object): number };
    expect([min({ min: 20 }), min({ min: -7 })]).toEqual([0, -7]);
  });

  // Each name may take width / count - 6. "tools" fits into 120 / 2 - 6 = 54, so those names break
  // at the space; "instruments" needs 77, so its row slants and is cut at 110, where 15 characters
  // take 105. Sixty names get less than nothing each, and the library chooses which to write.
  test.each([
    [['Jan', 'Feb'], 200, ['Jan', 'Feb'], undefined],
    [['Hand tools', 'Power tools'], 120, ['Hand\ntools', 'Power\ntools'], undefined],
    [['Measuring instruments', 'Furniture'], 120, ['Measuring inst…', 'Furniture'], 40],
    [['辦公家具', '包裝'], 60, ['辦公家\n具', '包裝'], undefined],
    [Array.from({ length: 60 }, (_, i) => `Day ${i}`), 300, undefined, undefined],
  ])('categories %j in %i pixels', (names, width, texts, slant) => {
    const found = labelsOf(names, width, look) as { formatter?(name: string, at: number): string; rotate?: number };
    expect([found.formatter && names.map(found.formatter), found.rotate]).toEqual([texts, slant]);
  });
});

describe('a gauge', () => {
  // Ends are parts of the scale: 60 between 10 and 110 is 0.5, and 500 is held to 1. The last 1 is
  // the uncoloured rest, which is there even without intervals.
  test.each([
    ['even marks', { ticks: [0, 50, 100], intervals: [25, 100] }, [0, 100], [0.25, 1, 1]],
    ['uneven ones, and a range beyond', { ticks: [10, 20, 110], intervals: [60, 500] }, [10, 110], [0.5, 1, 1]],
    ['no marks', { ticks: [], intervals: [20, 40] }, [0, 40], [0.5, 1, 1]],
    ['nothing at all', {}, [0, 100], [1]],
  ])('with %s', (_, settings, [min, max], ends) => {
    const scale = scaleOf({ renderer: 'gauge', ...settings }, look.colours, 'rest');
    expect([scale.min, scale.max, scale.ranges.map(([end]) => end)]).toEqual([min, max, ends]);
  });

  test.each([
    [95, true],
    ['95', true],
    [undefined, false],
    ['none', false],
  ])('of %j has a needle: %s', (value, has) => {
    // The needle is the last of the series, so pop() fetches it whatever number of rings comes
    // before.
    const needle = gaugeOf(value, { renderer: 'gauge', ticks: [0, 120] }, room, look).pop();
    expect(needle?.pointer?.show).toBe(has);
  });

  test('has its label in as many lines as it needs', () => {
    // "Part of the" takes 77 of the 100 pixels, and "aim" would make it 105, so the line ends
    // there.
    const dial = gaugeOf(5, { renderer: 'gauge', label: 'Part of the aim for this month' }, { width: 100, height: 200 }, look);
    expect(dial.pop()?.data).toEqual([{ value: 5, name: 'Part of the\naim for this\nmonth' }]);
  });
});
