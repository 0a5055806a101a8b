// Where a control stands in the twelve columns of a responsive page, as the classes that say so.

/** All in columns. */
export interface ColumnPlace {
  width: number;
  /** Free columns before it; narrow screens have none. */
  offset: number;
  /** How far it is pushed on, or pulled back when this is below 0. */
  order: number;
}

export type Screen = 'xs' | 'sm';
export type ColumnPlaces = Record<Screen, ColumnPlace>;

export const COLUMNS = 12;

const OWN = /^col-(?:(?:xs|sm)(?:-(?:push|pull))?|sm-offset)-\d+$/;
const wordsOf = (text: unknown): string[] => `${text ?? ''}`.split(/\s+/).filter(Boolean);

export function readPlaces(text: unknown): ColumnPlaces {
  const words = wordsOf(text);
  const numberIn = (pattern: RegExp): number | undefined => {
    const found = words.map((word) => pattern.exec(word)?.[1]).find((digits) => digits !== undefined);
    return found === undefined ? undefined : Math.min(Number(found), COLUMNS);
  };
  const placeOn = (screen: Screen): ColumnPlace => {
    const pushed = numberIn(new RegExp(`^col-${screen}-push-(\\d+)$`));
    const pulled = numberIn(new RegExp(`^col-${screen}-pull-(\\d+)$`));
    return {
      width: numberIn(new RegExp(`^col-${screen}-(\\d+)$`)) || COLUMNS,
      offset: (screen === 'sm' && numberIn(/^col-sm-offset-(\d+)$/)) || 0,
      order: pushed ?? (pulled ? -pulled : 0),
    };
  };
  return { xs: placeOn('xs'), sm: placeOn('sm') };
}

const orderClass = (screen: Screen, { order }: ColumnPlace): string[] =>
  order ? [`col-${screen}-${order > 0 ? 'push' : 'pull'}-${Math.abs(order)}`] : [];

/** The classes of these places. Those of other names stay behind them, and a text that says all this already stays as it is. */
export function writePlaces(places: ColumnPlaces, stored: unknown): string {
  const words = wordsOf(stored);
  const isWhole = (['xs', 'sm'] as const).every((screen) => words.some((word) => new RegExp(`^col-${screen}-\\d+$`).test(word)));
  if (isWhole && JSON.stringify(readPlaces(stored)) === JSON.stringify(places)) return `${stored}`;
  const { xs, sm } = places;
  return [
    `col-xs-${xs.width}`,
    `col-sm-${sm.width}`,
    ...(sm.offset ? [`col-sm-offset-${sm.offset}`] : []),
    ...orderClass('xs', xs),
    ...orderClass('sm', sm),
    ...words.filter((word) => !OWN.test(word)),
  ].join(' ');
}
