// The app's own pages.
import { page } from 'vitest/browser';
import '../../app/styles/app.css';
import '../../src/kit/bootstrap/stacking';
import '../../src/core/model';
import '../../src/core/dialogs';
import '../../src/core/files';
import '../../src/core/formats';
import '../../src/core/rules';
import '../../src/core/form';
import '../../src/core/datagrid';
import '../../src/core/fieldonblur';
import '../../src/core/adapter/handlers';
import '../../src/core/adapter/errors';
import { field, responsive } from './markup';
import type { Format } from './page';

await page.viewport(1280, 800);

/**
 * Grid, list form and the rest come from the markup that the handler edition shares. The spread
 * stands first, so that the name given after it wins.
 */
export const app: Format = {
  ...responsive,
  name: 'app',
  // The buttons stand inside the form, and each one names the form's operation in its onclick
  // option. Tests press them by caption, so "Cancel" leads to `reload`.
  alone: (id, options, fields, tools) => `<div id="${id}" class="bootstrap-form" data-options="${options}"><div class="dataform-toolitem">
      ${tools.map(([caption, action]) => `<button type="button" class="btn" data-options="onclick:'${action}'">${caption}</button>`).join('')}</div>
    ${fields.map(field).join('')}</div>`,
};
