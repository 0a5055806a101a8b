// What the app asks of the phone. Behind each service stands a plug-in of the hybrid runtime or, in a plain browser, a stand-in.

/** Takes a subscription back. */
export type Unsubscribe = () => void;

export interface LifeCycle {
  /** Runs when the document stands, the device is known and the credentials are in memory; at once when that is so already. */
  ready(run: () => void): void;
  onPause(run: () => void): Unsubscribe;
  onResume(run: () => void): Unsubscribe;
  /** With a subscriber the phone's own back action is cancelled. In a browser its Back button is the back key. */
  onBackButton(run: () => void): Unsubscribe;
  /** Leaves the app, where the phone allows that. */
  exit(): void;
}

/** Both are known from `ready` on. */
export interface Device {
  readonly uuid: string;
  /** "Android", "iOS", or "browser". */
  readonly platform: string;
}

export interface Network {
  /** "none" when offline; any other text means online. */
  type(): string;
}

export interface Dialogs {
  alert(message: string, title?: string, button?: string): Promise<void>;
  /**
   * Answers the 1-based index of the pressed button. Closing the dialog without a button
   * counts as pressing the one named by `closed` (the first, unless told otherwise).
   */
  confirm(message: string, labels: readonly [string, string], closed?: 1 | 2, title?: string): Promise<number>;
}

export interface Language {
  /** The language tag that the user prefers, as the phone writes it ("zh-TW"). */
  preferred(): Promise<string>;
}

export type CredentialName = 'password' | 'server_api_key' | 'p12_file_password';

/** The phone's protected store. All its entries are in memory from `ready` on, for work that cannot wait. */
export interface Credentials {
  /** The stored password of the last log-on, or "". */
  readonly password: string;
  get(name: CredentialName): Promise<string>;
  /** The value in memory, or "". */
  peek(name: CredentialName): string;
  /** Wait for it before leaving the page. */
  set(name: CredentialName, value: string): Promise<void>;
  /** Takes effect at once, also when the page is left right after. */
  remove(name: CredentialName): Promise<void>;
}

export type SqlValue = string | number | null;
export type SqlRow = Record<string, SqlValue>;

export interface SqlStatement {
  sql: string;
  values?: readonly SqlValue[];
}

export interface Database {
  /** The rows that a statement answers; values are bound in the order of its question marks. */
  query(sql: string, values?: readonly SqlValue[]): Promise<SqlRow[]>;
  /** Runs the statements as one transaction: all of them, or none. */
  run(...statements: SqlStatement[]): Promise<void>;
}

export interface Databases {
  /** Opens the database, or makes it; the same name always gives the same one. */
  open(name: string): Promise<Database>;
}

export interface PushNotification {
  message: string;
  title: string;
  additionalData: {
    /** It came while the app was in front. */
    foreground: boolean;
    /** It started the app. */
    coldstart: boolean;
  };
  listID?: string;
  flowpath?: string;
}

export interface PushEvents {
  registration(event: { registrationId: string }): void;
  notification(event: PushNotification): void;
  error(event: { message: string }): void;
}

export interface Push {
  /**
   * Registers this device, anew at each call, and tells the newest caller alone. In a browser it registers under the device's own ID and
   * listens to the window's event "push".
   */
  start(events: PushEvents): void;
}

export interface InAppBrowser {
  /** `options` is a list such as "location=yes,toolbarcolor=#d30000"; the phone takes what it knows of it. */
  open(address: string, options?: string): Promise<void>;
  /** A browser opens a window of its own, and the app resumes when its user comes back from there. */
  onClosed(run: () => void): void;
}

export interface Launcher {
  /** Starts another app by its package name or by an address; refused with the reason as message. */
  launch(target: { packageName: string } | { uri: string }): Promise<void>;
}

export interface PictureSettings {
  /** 0 to 100. */
  quality?: number;
  width?: number;
  height?: number;
  /** Lets the user crop the picture first. */
  allowEdit?: boolean;
  /** Keeps a copy in the phone's photo album. */
  saveToAlbum?: boolean;
  /** Takes one that is in the photo album already. */
  fromLibrary?: boolean;
}

export interface Picture {
  /** Its address on the phone. */
  address: string;
  name: string;
  content: Blob;
}

export interface Camera {
  /** Has ready what `take` needs, so that it can open a browser's file chooser within the press that asks for it. */
  prepare(): void;
  /** `taken` runs as soon as there is a picture, before it has its size: that can take seconds. */
  take(settings?: PictureSettings, taken?: () => void): Promise<Picture>;
}

export interface ScanResult {
  text: string;
  cancelled: boolean;
}

export type CodeFormat = 'QR_CODE' | 'CODABAR' | 'CODE_39' | 'CODE_128' | 'EAN_13' | 'PDF_417';

export interface Scanner {
  /** Has ready what `scan` needs; ends also when that can't be had, and `scan` then says so. */
  prepare(): Promise<void>;
  /** Reads one barcode or QR code with the back camera, of any kind or of those given; a failure is refused with its reason. */
  scan(prompt?: string, formats?: readonly CodeFormat[]): Promise<ScanResult>;
}

export interface UploadOptions {
  /** Name of the form field that holds the file. */
  field?: string;
  fileName?: string;
  fields?: Record<string, unknown>;
}

/** What a failed upload is refused with. */
export interface TransferError {
  /** 1 file missing, 2 address wrong, 3 no connection, 4 aborted, 5 refused by the server. */
  code: number;
  source: string;
  target: string;
  body: string;
}

export interface Transfer {
  /** Sends a file as a multipart form and answers the server's text. */
  upload(file: Blob, address: string, options?: UploadOptions): Promise<string>;
}

export interface Viewer {
  /**
   * Shows a file, from where the user can also share or keep it. Answers whether the phone has a viewer for it, as far as it tells; its name's
   * extension decides. Given up by the signal, it shows nothing.
   */
  show(file: Blob, name: string, signal: AbortSignal): Promise<boolean>;
  /** Removes all that has been shown. */
  forget(): Promise<void>;
}

export interface PhoneContact {
  displayName: string;
  name?: { formatted: string };
  phoneNumbers?: { value: string }[];
}

export interface Contacts {
  /** The phone's own address book. */
  all(): Promise<PhoneContact[]>;
}

export interface Calls {
  /** Starts a phone call. */
  call(phoneNumber: string): Promise<void>;
  /** Hands a text message to the phone's messaging app, ready to be sent. */
  message(phoneNumber: string, text: string): Promise<void>;
}

export interface PositionSettings {
  highAccuracy?: boolean;
  /** How old a kept position may be, in milliseconds. */
  maximumAge?: number;
  timeout?: number;
}

/** What a failed position is refused with: 1 refused by the user, 2 unavailable, 3 time-out. */
export interface PositionError {
  code: number;
  message: string;
}

export interface Positions {
  current(settings?: PositionSettings): Promise<{ lat: number; lng: number }>;
}

export interface Phone {
  lifecycle: LifeCycle;
  device: Device;
  network: Network;
  dialogs: Dialogs;
  language: Language;
  credentials: Credentials;
  databases: Databases;
  push: Push;
  browser: InAppBrowser;
  launcher: Launcher;
  camera: Camera;
  scanner: Scanner;
  transfer: Transfer;
  viewer: Viewer;
  contacts: Contacts;
  calls: Calls;
  position: Positions;
}
