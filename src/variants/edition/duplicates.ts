// Whether a new row is on the server already is asked before its form saves it.
import $ from 'jquery';
import type { Step } from '../../data/recordform/recordForm';
import { requestsFor } from '../../data/recordform/storing';
import { keyFields } from '../../data/records';
import { text } from '../../data/texts';
import { doubtOf } from '../../data/unanswered';
import { send } from '../../platform/requests';
import { dialect } from './transport';

/** When nobody answers, the save itself will tell. A row that may have been stored without an answer is looked for by then. */
export const askIfStored: Step = (form, submission, next) => {
  const { page, opened } = form;
  const { remoteName = '', duplicateCheck, keys } = page.options;
  if (!duplicateCheck || !form.isNew || doubtOf(opened)) {
    next();
    return;
  }
  const row = form.read();
  const [first] = requestsFor(form, row);
  const changes = dialect.changes(first(), remoteName);
  let isStored = false;
  form.begin(submission);
  send(
    $.url_JqDataHandle,
    { ...dialect.save(remoteName, changes, duplicateCheck), mode: 'duplicate' },
    {
      success(answer) {
        isStored = /^\s*"?false"?\s*$/.test(answer);
      },
      completion() {
        form.end(submission);
        if (!isStored) next();
        else if (submission.state !== 'over') {
          const names = keyFields(keys);
          const message = text('validateDuplicate').replace('{0}', () => names.map((key) => row[key]).join());
          page.refuse(message, names[0]);
        }
      },
    },
  );
};
