// Which announcements a user has not read yet, and the note that one was read.
import $ from 'jquery';

export const SOURCE = 'sANNOUNCEMENT.APP_MT_ANNOUNCEMENT';

export interface Announcement {
  ANNOUNCEMENT_ID: number;
  TITLE?: string | null;
  CONTENT?: string | null;
}

/** The request that notes an announcement as read: its address and its fields. */
export const readNote = (id: number, user: string) =>
  [`${$.url_JqDataHandle}?RemoteName=${SOURCE}`, { mode: 'method', method: 'WriteAnnouncementLog', parameters: `${id}|${user}` }] as const;
