// The handlers of the pages for databases, as their markup names them.
import { addCloudDBNode, deleteCloudDBNode } from './cloudDatabases';
import { createSystemTable, onConnStrClickIcon, submitConnStr, testConnection } from './connection';
import { addDBNode, cancelDBNode, deleteDBNode, editDBNode, onDBTreeSelect, saveDBConfig, saveDBNode, viewDBNode } from './databases';
import { saveAdmin } from './systemDatabase';

/**
 * Spreads gather the handlers of four modules under their own names, so renaming a function in its
 * module also changes the name by which markup has to call it.
 */
export const database = {
  ...{ onDBTreeSelect, editDBNode, viewDBNode, addDBNode, deleteDBNode, saveDBNode, cancelDBNode },
  ...{ onConnStrClickIcon, submitConnStr, testConnection, createSystemTable, saveDBConfig },
  ...{ saveAdmin, addCloudDBNode, deleteCloudDBNode },
};
