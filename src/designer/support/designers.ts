// The two designers are called alike, whichever of them an element is.
import type { Given, OperationName, OperationOf, Result } from '../../kit/control/plugin';
import { type Editors, editor } from './control';

type DesignerName = 'designer' | 'report';

export const designerName = (set: JQuery): DesignerName => (set.hasClass('tarn-report') ? 'report' : 'designer');

/** Runs an operation by its name: others may have put their own in its place. */
export const run = <K extends OperationName<Editors, DesignerName>>(
  set: JQuery,
  operation: K,
  ...given: Given<OperationOf<Editors, DesignerName, K>>
): Result<OperationOf<Editors, DesignerName, K>> | undefined => editor(designerName(set), set, operation, ...given);
