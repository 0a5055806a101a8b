// The toolbar of a work item and the work lists: on pages that are opened for an item or carry a list.
import $ from 'jquery';
import './grid';
import { startLists } from './page';
import { toolbarMembers } from './toolbar';

$(startLists);

export const members = toolbarMembers;
type ListMembers = typeof members;

declare global {
  interface Flow extends ListMembers {}
}
