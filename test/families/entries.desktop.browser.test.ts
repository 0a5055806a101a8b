/*
 * Runs the field tests on the desktop's forms, then in its cells.
 */
import { runCells } from './cells';
import { desktop } from './desktop';
import { runEntries } from './entries';

runEntries(desktop);
runCells(desktop);
