// Uploads go through the web view itself, which sends the session's cookie along; the phone's own transfer would not.
import { send } from '../requests';
import type { Transfer, TransferError } from './contract';

const ADDRESS_WRONG = 2;
const NO_CONNECTION = 3;

export function createTransfer(): Transfer {
  return {
    upload(file, address, { field = 'file', fileName = (file as File).name ?? 'file', fields = {} } = {}) {
      return new Promise((done, fail) => {
        const refuse = (code: number, body: string): void =>
          fail({ code, source: fileName, target: address, body } satisfies TransferError);
        const form = new FormData();
        for (const [name, value] of Object.entries(fields)) form.append(name, `${value ?? ''}`);
        form.append(field, file, fileName);
        try {
          send(address, form, { success: done, failure: ({ responseText }) => refuse(NO_CONNECTION, responseText) });
        } catch {
          refuse(ADDRESS_WRONG, '');
        }
      });
    },
  };
}
