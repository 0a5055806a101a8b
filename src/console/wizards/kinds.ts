// What the wizards have of their own behind the same pages, by the kind of page that they make.
import $ from 'jquery';
import type { Row } from '../../data/records';
import type { Control } from '../definition';
import type { ColumnRecord } from './columns';

export interface WizardKind {
  /** The page's controls, as its user wants them. */
  create(): Control[];
  /** The script that these need. */
  script?(): string | undefined;
  /** What still has to be chosen before there can be a page, in words for the user. */
  missing?(): string | undefined;
  /** The template has been chosen. */
  fitTemplate?(controls: readonly Control[]): void;
  /** Another column is ticked, or one less. */
  ticked?(): void;
  /** What a grid of columns holds of each. */
  row?(record: ColumnRecord, isMaster: boolean): Row;
}

export const wizardKinds: Record<string, WizardKind | undefined> = {};

export const wizardType = (): string => `${$('#WIZARDTYPE').val() ?? ''}`;

/** The controls of the page that is being made; nothing for a kind that has no wizard. */
export const createControls = (type: string): Control[] | undefined => wizardKinds[type]?.create();
