// Giving a page a name that another one may have.
import { isUnanswered } from '../data/answers';
import { text } from '../data/texts';
import { type DesignFields, type DesignSteps, design } from '../designer/support/request';
import { tellUnsaved } from '../designer/support/saving';
import { confirm } from '../kit/desktop/messages';
import { reloadFolder } from './page/nodes';

/** Posts a request that stores a page under the name `text`; before another page loses it the user is asked. */
export function claimName(fields: DesignFields & { text: string }, steps: Pick<DesignSteps<string>, 'progress' | 'done'>): void {
  design(
    { overwrite: '', ...fields },
    {
      ...steps,
      async failed(request) {
        if (isUnanswered(request)) reloadFolder(`${fields.menuType}`);
        if (request.responseText !== 'fileExist') tellUnsaved(request);
        else if (await confirm(`${fields.text} ${text('fileExist')}`)) claimName({ ...fields, overwrite: true }, steps);
      },
    },
  );
}
