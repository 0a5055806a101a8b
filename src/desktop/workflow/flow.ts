// Puts the object `flow` together.
import { actions } from './actions';
import { cells } from './cells';
import { dialogs } from './dialogs';
import { flow } from './members';
import { links, toolbar } from './toolbar';

// Fills the one shared object in place, so `window.flow` gets the same members.
Object.assign(flow, toolbar, links, dialogs, actions, cells);
