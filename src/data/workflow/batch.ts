// Several items in one run.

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
