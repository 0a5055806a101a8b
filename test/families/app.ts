// The app's own pages.
import '../../src/core/model';
import '../../src/core/dialogs';
import '../../src/core/files';
import '../../src/core/formats';
import '../../src/core/rules';
import '../../src/core/form';
import '../../src/core/datagrid';
import '../../src/core/adapter/handlers';
import '../../src/core/adapter/errors';
import { responsive } from './markup';
import type { Format } from './page';

export const app: Format = { ...responsive, name: 'app' };
