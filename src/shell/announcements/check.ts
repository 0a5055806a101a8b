// The unread announcements when the main page starts, one after another.
import { unreadBy } from '../../data/conditions';
import { clientInfo } from '../../data/user';
import { sendOnLeaving } from '../../platform/requests';
import { local } from '../../platform/storage';
import { readDataset } from '../contacts/read';
import { showAnnouncement } from './dialog';
import { type Announcement, readNote, SOURCE } from './read';

async function show(rows: Announcement[], index: number, user: string): Promise<void> {
  if (index >= rows.length) return;
  onConfirm(await showAnnouncement(rows[index]), rows[index].ANNOUNCEMENT_ID, index + 1, rows, user);
}

/** One that is not noted as read comes again at the next start. The user may leave the page right after the answer. */
function onConfirm(pressed: number, id: number, next: number, rows: Announcement[], user: string): void {
  if (pressed === 1) sendOnLeaving(...readNote(id, user));
  void show(rows, next, user);
}

export function checkANNOUNCEMENT(): void {
  const user = local.get('userID');
  readDataset(SOURCE, unreadBy(user, clientInfo()?.DatabaseType), {
    success: ({ rows }) => void show((rows ?? []) as unknown as Announcement[], 0, user),
    failure: ({ status }, kind, statusText) => console.error(`checkANNOUNCEMENT error: ${statusText || status || kind}`),
  });
}
