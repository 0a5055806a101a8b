// Giving a page a name that another one may have.
import { isUnanswered } from '../data/answers';
import { text } from '../data/texts';
import { pagesLost, together } from '../designer/support/losses';
import { askServer, type DesignFields, type DesignSteps } from '../designer/support/request';
import { tellUnsaved } from '../designer/support/saving';
import { mayOverwrite } from '../designer/support/unsaved';
import { reloadFolder, tabNamed } from './page/nodes';
import { workspace } from './page/workspace';

interface Steps extends Pick<DesignSteps<string>, 'progress' | 'done'> {
  /** Nothing was stored, as far as is known, and the user has been told or has said so. */
  givenUp?(): void;
}

/** Posts a request that stores a page under the name `text`; before another page loses it the user is asked. */
export function claimName(fields: DesignFields & { text: string }, { givenUp, ...steps }: Steps): void {
  askServer(
    { overwrite: '', ...fields },
    {
      ...steps,
      async failed(request) {
        if (isUnanswered(request)) reloadFolder(`${fields.menuType}`);
        const isTaken = request.responseText === 'fileExist';
        const told = isTaken && fields.menuType === 'server' ? await together(pagesLost(fields)) : '';
        if (isTaken && told !== undefined && (await mayOverwrite(`${fields.text} ${text('fileExist')}`, told))) {
          const lost = workspace.findTab(await tabNamed(`${fields.menuType}`, fields.text));
          const done = (answer: string): void => {
            workspace.closeTabs(lost);
            steps.done?.(answer);
          };
          if (await workspace.mayLeave(lost, () => claimName({ ...fields, overwrite: true }, { givenUp, ...steps, done }))) return;
        }
        if (!isTaken) tellUnsaved(request);
        givenUp?.();
      },
    },
  );
}
