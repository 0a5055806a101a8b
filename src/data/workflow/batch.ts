// Several items in one run.
import { text } from '../texts';
import type { FlowRow } from './item';

type Act<Item, Result> = (item: Item, answered: (result: Result) => void, inBatch: true) => void;

/** Runs an action over a list of items, one after another. `ended` may stop the run with a false answer; a failure is an answer too. */
export function batFlow<Item, Result>(
  action: Act<Item, Result>,
  items: readonly Item[],
  index = 0,
  begun?: (index: number) => void,
  ended?: (index: number, result: Result) => unknown,
): void {
  if (index >= items.length) return;
  begun?.(index);
  action(
    items[index],
    (result) => {
      if (!ended || ended(index, result)) batFlow(action, items, index + 1, begun, ended);
    },
    true,
  );
}

/** An item that takes no part in a run, with the reason. `word` is the key for what was to be done. */
export function leftOut({ FORM_PRESENT_CT, FLOW_DESC, PLUSROLES }: FlowRow, word: string): string {
  const asked = `${PLUSROLES ?? ''}`.split(';').filter(Boolean).join(', ');
  const reason = asked ? text('flowWait').replace('{0}', () => asked) : text('cannot') + text(word);
  return `${FORM_PRESENT_CT || FLOW_DESC}: ${reason.trim()}`;
}
