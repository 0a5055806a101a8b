// Databases that the server makes and drops by their names alone.
import { text } from '../../data/texts';
import { askServer, type DesignSteps } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { call } from '../../kit/desktop/control';
import { alert, mayDelete } from '../../kit/desktop/messages';
import { reloadDatabases } from '../page/selectors';
import { askName, newNode, selected, tree } from './databases';
import { questionOf } from './grid';

/** `refusals` has words for answers that mean something of their own. */
function ask(mode: string, name: string, refusals: Record<string, string>, steps: DesignSteps<string>): void {
  // The caller's steps are spread first, so the `done` and `failed` below take the place of
  // theirs; only `steps.done` is still called, and a `failed` in `steps` would never run.
  askServer(
    { type: 'database', mode, name },
    {
      ...steps,
      // The caller's step comes first, so the tree already has its node, or has lost it, when the
      // other lists of databases are read again.
      done(answer) {
        steps.done?.(answer);
        reloadDatabases();
      },
      failed(request) {
        // The body of the failed answer is the key: "databaseExist" gets the words that
        // `addCloudDBNode` passes, and a body without an entry is told as a save that failed.
        const refusal = refusals[request.responseText];
        if (refusal) void alert(refusal, { icon: 'error' });
        else tellUnsaved(request);
      },
    },
  );
}

export async function addCloudDBNode(): Promise<void> {
  const name = await askName();
  if (!name) return;
  const done = (): void => {
    const node = newNode(name);
    // Only now does the node appear, so a refused name leaves the tree as it was.
    call('tree', tree(), 'append', { data: [node] });
    call('tree', tree(), 'select', node);
  };
  ask('addCloud', name, { databaseExist: `${text('database')}:${name} ${text('exist')}` }, { progress: 'adding', done });
}

export async function deleteCloudDBNode(): Promise<void> {
  const node = selected();
  const { text: name = '' } = node ?? {};
  if (!node || !(await mayDelete(name))) return;
  const done = (): void => call('tree', tree(), 'remove', node);
  const refusals = { currentDatabase: `${questionOf('cannot', 'remove', 'database')}:${name}` };
  ask('removeCloud', name, refusals, { progress: 'saving', done });
}
