// Parts of the client that most pages do without. A member of `flow` that is called before its part is there loads it first.
import { flow } from './flow';

type Members = Record<string, (...given: never[]) => unknown>;
type Load = () => Promise<{ members: Members }>;

const open = flow as unknown as Record<string, unknown>;
const waiting = new Map<string, unknown>();

/** Makes `load` once; what a page script has put in the place of a member stays. */
function part(load: Load, names: readonly string[]): () => Promise<Members> {
  let loading: Promise<Members> | undefined;
  const bring = (): Promise<Members> => {
    loading ??= load().then(
      ({ members }) => {
        for (const [name, member] of Object.entries(members)) if (!(name in open) || open[name] === waiting.get(name)) open[name] = member;
        return members;
      },
      (error) => {
        loading = undefined; // the next call tries again
        throw error;
      },
    );
    return loading;
  };
  for (const name of names) {
    // The part's own member: a page script's, put in its place, may be the one that calls this.
    const first = (...given: never[]): void => void bring().then((members) => members[name](...given), console.error);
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
