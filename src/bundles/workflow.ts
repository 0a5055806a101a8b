// The workflow client, last on framed pages: what an ended session leads to, and what users do with their work items.
import '../workflow/helpers';
import { startWorkflow } from '../workflow/start';

startWorkflow();
