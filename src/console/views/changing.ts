// Makes, changes and drops views and procedures. One change at a time reaches the database.
import { isUnanswered } from '../../data/answers';
import { text } from '../../data/texts';
import { editor } from '../../designer/support/control';
import { pagesLost, together } from '../../designer/support/losses';
import { askServer, type DesignFields } from '../../designer/support/request';
import { tellUnsaved } from '../../designer/support/saving';
import { mayLose } from '../../designer/support/unsaved';
import { mayReplace } from '../../designer/support/versions';
import { caption, ownWords } from '../../designer/support/words';
import { call } from '../../kit/desktop/control';
import { confirm } from '../../kit/desktop/messages';
import { progress } from '../../kit/desktop/progress';
import type { FailedRequest } from '../../platform/requests';
import { askForObject, type NewObject } from './adding';
import { mark, NAME, optionsFor, selected, showText } from './state';
import { readText, trimmed, versionOf } from './text';

/**
 * The page waits and shows these words. What follows gets the keyboard when they have gone. `unsure` runs when no answer came: the change may
 * have been made.
 */
function change(set: JQuery, fields: DesignFields, words: string, done: () => void, unsure?: () => void): void {
  const options = optionsFor(set);
  // A second change is dropped here, not queued. The flag lives in the editor's options, so
  // adding, deleting and saving share it.
  if (options.isSaving) return;
  options.isSaving = true;
  const box = progress(words);
  // Serves both outcomes, whose steps take different arguments, and so leaves the type of the
  // argument open.
  const thenGo =
    <Given>(step: (given: Given) => void) =>
    (given: Given): void => {
      box.close();
      step(given);
    };
  // If the flag stayed set, each later change in this editor would be dropped without a word.
  const ended = (): void => {
    options.isSaving = false;
  };
  const failed = (request: FailedRequest): void => {
    tellUnsaved(request);
    // A refusal leaves the list as it is; a lost answer has it read again, to learn whether the
    // change was made.
    if (isUnanswered(request)) unsure?.();
  };
  askServer(fields, { done: thenGo(done), failed: thenGo(failed), ended });
}

export function add(set: JQuery): void {
  const options = optionsFor(set);
  const { type, list } = options;
  // `close` is called on success alone, so after a failure the dialog still holds the entries for
  // another try.
  const create = ({ name, param, sql }: NewObject, close: () => void): void =>
    change(
      set,
      { mode: 'createViewSP', name, ctype: type, sql, type: 'database', param: trimmed(param) },
      caption('adding'),
      () => {
        close();
        // Has to be set before the reload: when the list has come, `loadTree` looks for this name,
        // for `Late` the node `node_view_Late`, and selects it, which in turn reads its text.
        options.curent = name;
        call('tree', list, 'reload');
      },
      () => void editor(NAME, set, 'load'),
    );
  // the new one is shown in place of the text that is there
  mayLose(options.isUnsaved, () => askForObject(type === 'view', create));
}

/**
 * `told` may be empty; the filter then drops it, and the question ends with the name and no blank
 * line.
 */
const mayDelete = (type: string, name: string, told: string): Promise<boolean> =>
  confirm([ownWords(`Are you sure you want to delete the selected ${type}?`), name, told].filter(Boolean).join('\n'), {
    title: ownWords('Confirm'),
    answers: { yes: caption('remove') },
    loses: true,
  });

export async function remove(set: JQuery): Promise<void> {
  const { type, list, grid } = optionsFor(set);
  // Taken once, before the waits below, so the object that is asked about is also the one deleted,
  // whatever is selected by then.
  const node = selected(set);
  if (!node) return;
  // For a view, the pages that would lose it are looked up first. `undefined` ends the removal,
  // whereas an empty string merely adds nothing to the question.
  const told = type === 'view' ? await together(pagesLost({ type: 'table', table: node.text })) : '';
  if (told === undefined || !(await mayDelete(type, `${node.text}`, told))) return;
  change(
    set,
    { mode: 'deleteViewSP', type: 'database', name: node.text, ctype: type },
    ownWords('delete data ...'),
    () => {
      call('tree', list, 'remove', node);
      // Comes after the node has left the tree: `showText` then finds nothing selected and
      // disables the text and its buttons.
      showText(set, '');
      // For a procedure `grid` is an empty set, on which `hasClass` gives false.
      if (grid.hasClass('datagrid-main')) call('datagrid', grid, 'loadData', { rows: [], total: 0 });
    },
    () => void editor(NAME, set, 'load'),
  );
}

/** An empty text would take the place of the object's own. */
export function save(set: JQuery): void {
  const options = optionsFor(set);
  const { textarea, type, param, texts, versions } = options;
  const node = selected(set);
  if (!node) return;
  // The text on the page is not yet that of the selected object. The save waits in `whenRead`,
  // which `loadSQL` runs once the reading is over and drops when another object is chosen.
  if (texts.reading) {
    options.whenRead = () => save(set);
    return;
  }
  const sql = `${textarea.val()}`;
  // Blanks alone count as empty, but the text is sent untrimmed. The message set here goes away at
  // the next input, by the handler in `createLayout`.
  textarea[0].setCustomValidity(sql.trim() ? '' : text('validateNull'));
  if (!textarea[0].reportValidity()) return;
  const name = `${node.text}`;
  const version = versionOf({ param, sql });
  const store = (): void => {
    // `versions` hears of the text before it is sent and is told that it stands only after
    // success, so a save without an answer counts as sent, not as stored.
    versions.sends(version);
    change(set, { mode: 'saveViewSP', type: 'database', sql, name, ctype: type, param }, caption('saving'), () => {
      versions.is(version);
      mark(set, false);
      editor(NAME, set, 'loadGrid', sql);
    });
  };
  // Reads what the database holds now before writing. If `versions` does not allow for that text,
  // say because someone else saved in the meantime, the user decides whether it may be replaced.
  askServer(
    { mode: 'getView', name, type: 'database' },
    {
      isRead: true,
      progress: 'saving',
      async done(definition) {
        if (versions.allow(versionOf(readText(definition, name)), version) || (await mayReplace())) store();
      },
    },
  );
}
