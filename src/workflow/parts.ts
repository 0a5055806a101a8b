// Parts of the client that most pages do without. A member of `flow` that is called before its part is there loads it first.
import { tellMissing } from '../kit/late';
import { flow } from './flow';
import { coverWhile } from './send';

type Members = Record<string, (...given: never[]) => unknown>;
type Load = () => Promise<{ members: Members }>;

const open = flow as unknown as Record<string, unknown>;
const waiting = new Map<string, unknown>();

/** Loads its members when it is called; what a page script has put in the place of a member stays. */
function part(load: Load, names: readonly string[]): () => Promise<Members> {
  const bring = async (): Promise<Members> => {
    const { members } = await load();
    for (const [name, member] of Object.entries(members)) if (!(name in open) || open[name] === waiting.get(name)) open[name] = member;
    return members;
  };
  for (const name of names) {
    const first = (...given: never[]): void => {
      const uncover = coverWhile(); // a second press meanwhile would open a second dialog
      void bring()
        .finally(uncover)
        .then(
          (members) => members[name](...given), // not what stands there by now: a page script's may be the one that calls this
          tellMissing,
        );
    };
    waiting.set(name, first);
    open[name] = first;
  }
  return bring;
}

export const loadLists = part(() => import('./lists') as never, ['showFlowIcons', 'hideToolItems']);

export const loadDialogs = part(
  () => import('./dialogs') as never,
  [
    'openSend',
    'openAll',
    'openNotify',
    'openHasten',
    'openQuery',
    'openTransfer',
    'createSARForm',
    'createARAllForm',
    'createNotifyForm',
    'createHastenForm',
    'createCommentForm',
    'createQueryForm',
    'commentFlow',
    'loadAttachment',
    'upload',
  ],
);
