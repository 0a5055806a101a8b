// At a desk the console tells page authors what in the page's markup cannot be meant.
import { advise } from '../kit/advice';
import { checkReads } from './watchedReads';

export const adviseAuthor = (): void =>
  advise(
    () => import('../lazy/appAdvice'),
    ({ checkPage, checkFields }) => {
      checkPage();
      checkReads(checkFields);
    },
  );
