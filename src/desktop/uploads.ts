// Files on their way to the server.
import { text } from '../data/texts';
import { progress } from '../kit/desktop/progress';
import { postFile } from '../kit/filePost';
import { serverAddress } from '../platform/settings';
import { page } from './page';

export interface StoredFile {
  name: string;
  /** In bytes. */
  size: number;
}

interface Upload {
  folder?: string;
  /** What the user reads meanwhile. */
  words?: string;
}

const send = postFile((answer) => answer !== false);

/** What the server has stored. It tells what it has refused; an answer that says nothing of files is an error. */
function storedFiles(answer: string): StoredFile[] {
  let files: Partial<StoredFile & { error: string }>[];
  try {
    files = [JSON.parse(answer)].flat();
  } catch {
    files = [{ error: answer }];
  }
  const stored = files.filter((file): file is StoredFile => !!file?.name);
  const refused = files.flatMap((file) => file?.error ?? []).join('\n');
  if (refused || !stored.length) page.showError({ responseText: refused || text('uploadError') || answer });
  return stored;
}

/** Posts a form with its files. Every outcome ends the progress box, and then `done` hears what is stored. */
export function postFiles(form: JQuery, { folder, words = text('uploading') }: Upload, done: (files: StoredFile[]) => void): void {
  const box = progress(words.trim());
  let files: StoredFile[] = [];
  send(form, {
    url: serverAddress('../file'),
    onSubmit: (record) => void (folder && Object.assign(record, { folder })),
    success(answer) {
      if (answer) files = storedFiles(answer); // a failed request has been told already
    },
    completion() {
      box.close();
      done(files);
    },
  });
}
