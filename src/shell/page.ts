// The main page's functions. Framed pages, markup and later scripts reach them as members of its window and may replace them,
// so the parts of the page call each other by name too. One that no script has filled does nothing.
import type { Device, PushNotification } from '../platform/phone';
import type { Contact } from './contacts/read';
import type { MenuItem } from './menu/items';

export interface FavouriteEntry {
  MENUID: string;
  CAPTION: string;
}

export interface MainPage {
  /** Opens an entry's address in the home area, in the phone's browser or in another app. */
  addTab(id: string, title: string, url: string): false;
  /** Shows the tiles of the top level, or of the folder with that MENUID. */
  loadMainMenu(root?: string): void;
  load_fav_menu(): void;
  getFavMenu(menu: MenuItem[]): void;
  UpdateFavMenu(entries: FavouriteEntry[]): void;
  highlineMenuItem(): void;
  init_template(): void;
  calculate_menu(): void;

  // The main-page client and the session.
  autoLogon2(): void;
  /** Answers at once; with `later`, beside the page. */
  checkSession(userID: string, later?: (isHis: boolean) => void): boolean | undefined;
  /** Blocks the page until the server has answered, unless that is to be asked beside it. */
  checkVersion(device?: Device, isBeside?: boolean): void;
  checkNet2(): boolean;
  getNow(): string;
  todayString(): string;
  loadMenu(): void;
  logoff(): void;
  changePassword(): void;
  showMsg(): void;

  // The address book on the phone; `batch` is the number of rows that came together.
  openContacts(): void;
  deleteAllRecords(): void;
  checkContact(): void;
  setRecords(row: Contact, batch: number): void;
  insertRecords(row: Contact, batch: number): void;
  updateRecords(row: Contact, batch: number): void;
  deleteRecords(userID: number, batch: number): void;
  selectRecords(value: string, grid: JQuery): void;
  // Announcements.
  checkANNOUNCEMENT(): void;
  // Push messages.
  onDeviceReady(): void;
  registerDevice(): void;
  successHandler(event: { registrationId: string }): void;
  registerDeviceLogon(registrationId: string): void;
  onNotificationAcitve(notification: PushNotification): void;
}

const members = window as unknown as Partial<MainPage>;

export function call<K extends keyof MainPage>(name: K, ...given: Parameters<MainPage[K]>): ReturnType<MainPage[K]> | undefined {
  const found = members[name] as ((...all: Parameters<MainPage[K]>) => ReturnType<MainPage[K]>) | undefined;
  return found?.(...given);
}

export const publish = (functions: Partial<MainPage>): void => void Object.assign(window, functions);
