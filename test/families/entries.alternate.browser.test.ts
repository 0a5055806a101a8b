/*
 * Runs the field tests on alternate pages, with choices, dates and files loaded.
 */
import { alternate } from './alternate';
import { runEntries } from './entries';
import '../../src/bundles/alternatechoices';
import '../../src/bundles/alternatedates';
import '../../src/bundles/alternatefiles';

runEntries(alternate);
