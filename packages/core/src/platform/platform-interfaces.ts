import type { BuiltInBrowser } from './built-in-browser';
import type { FolderPicking } from './folder-picking';
import type { GooglePicker } from './google-picker';
import type { LocalFolderActions } from './local-folder-actions';
import type { LocalFolderPlace } from './local-folder-place';

/**
 * The functions of the device. Each client provides its own implementation through a context, and the screens use only
 * these.
 */
export interface PlatformInterfaces {
  sitePages?: SitePages | null;
  askToConfirm?: AskToConfirm | null;
  alertBox?: AlertBox | null;
  localMemory?: LocalMemory | null;
  linkOpening?: LinkOpening | null;
  fileDownload?: SiteFileDownload | FileDownload | null;
  fileUpload?: FileUpload | null;
  folderPicking?: FolderPicking | null;
  thisComputer?: ThisComputer | null;
  builtInBrowser?: BuiltInBrowser | null;
  localFolderActions?: LocalFolderActions | null;
  soundPlaying?: SoundPlaying | null;
  voiceRecording?: VoiceRecording | null;
  clipboard?: Clipboard | null;
  pictureWork?: PictureWork | null;
  currentTimeZone?: CurrentTimeZone | null;
  keptPictures?: KeptPictures | null;
  drivePicking?: DrivePicking | null;
}

/** Whether there is a connection to the internet or to the site. */
export interface Connectivity {
  isOnline(): boolean;
  /** The listener is called at each change, but not with the initial state. Returns the function that unsubscribes. */
  subscribe(listener: (online: boolean) => void): () => void;
  /** Checks the connection again, if the client can do that. */
  recheck?(): Promise<boolean>;
  /** Pages that show the rows of a table use this instead, if the client has it. */
  forRows?: RowsConnectivity;
}

/** Stays online in a short gap of the connection while rows that were read from the site are on the screen. */
export interface RowsConnectivity extends Connectivity {
  /**
   * Call this for each page with rows. `isShown` tells whether rows from the site are on its screen. Returns the function
   * that must be called when the person leaves the page.
   */
  show(isShown: () => boolean): () => void;
  /** Whether the site has been away for longer than a short gap, also if no such rows are on the screen. */
  isLongGap(): boolean;
  /** Waits while the gap is short. Resolves to whether the site can be reached. */
  gapEnded(): Promise<boolean>;
}

/**
 * Lets only one page at a time run work with the same name, among all pages of this client on the device. After
 * `patienceMs`, a page waits no longer for another one, which may hang.
 */
export interface PageLocks {
  run<Answer>(name: string, work: () => Promise<Answer>, patienceMs?: number): Promise<Answer>;
  /** Does not wait: resolves to false if any page runs work with this name now, and to true once this work has begun. */
  runIfFree(name: string, work: () => Promise<unknown>): Promise<boolean>;
}

export interface SitePages {
  /** The address of a page of the site. `path` begins with "/". */
  address(path: string): string;
  /** The origin of the site to which the client sends its requests. */
  origin(): string;
}

export interface AskToConfirm {
  ask(question: string): Promise<boolean>;
}

/** For messages that must be read before the person continues. Most messages are shown as toasts instead. */
export interface AlertBox {
  tell(words: string): void;
}

/** The local storage of this device. */
export interface LocalMemory {
  read(key: string): string | null;
  write(key: string, value: string): void;
  keys(): string[];
  forget(key: string): void;
}

export interface LinkOpening {
  /** Returns whether the link was opened. Never rejects. */
  open(href: string): Promise<boolean>;
}

/** Only available if the page itself was loaded from the site, because other pages may not run Google's script. */
export interface DrivePicking {
  /** The origin of the page that shows the file chooser. */
  origin(): string;
  load(): Promise<GooglePicker>;
}

/** A file that was created on this device. */
export type MadeFile = { name: string; type: string } & ({ text: string } | { bytes: BlobPart });

export interface SiteFileDownload {
  /** Saves a file from the site. */
  saveAddress(file: { address: string; name: string }): void | Promise<void>;
}

export interface FileDownload extends SiteFileDownload {
  save(file: MadeFile): void | Promise<void>;
}

/** The address to which the content of a file is uploaded with one PUT request. The site creates it for each file. */
export interface UploadAddress {
  url: string;
  headers: Record<string, string>;
}

export interface FileUploadOptions {
  onProgress?(sent: number, total: number): void;
  signal?: AbortSignal;
}

export interface FileUpload {
  send(address: UploadAddress, file: Blob, options?: FileUploadOptions): Promise<void>;
}

export interface ThisComputer {
  /** The site's id for this computer. Rejects if there is none. */
  id(): Promise<string>;
  subscribe(listener: (id: string) => void): () => void;
  /** Stops what the agent is doing on this computer for a conversation. */
  stopWork?(work: ConversationWork): Promise<void>;
}

export interface ConversationWork {
  conversationId: string;
  /**
   * The folder in which the conversation's Subtasks are working. Many requests for a folder name no conversation, so
   * all of these are stopped there.
   */
  folder?: LocalFolderPlace;
}

export interface SoundClip {
  /** The audio data in base64. */
  audio: string;
  mime: string;
}

export interface SoundPlaying {
  play(clip: SoundClip, rate: number): Promise<'ended' | 'stopped'>;
  stop(): void;
}

export interface VoiceRecording {
  start(): Promise<void>;
  stop(): Promise<File>;
  cancel(): void;
  /** Call this, if it exists, when a recorded file is no longer needed. */
  release?(file: File): void;
}

export interface Clipboard {
  /** Returns false if the device refused. */
  writeText(text: string): Promise<boolean>;
}

/** A picture, a clip or another file, with its name. */
export type NamedBlob = Blob & { readonly name: string };

/** Who is waiting for a picture. Different waiters take turns, so that a long list does not delay the others. */
export interface PictureTurn {
  waiter?: string;
  /** Set this if nobody is waiting. The picture is then converted after all others. */
  background?: boolean;
}

export type CompressionLevel = 'original' | 'high' | 'medium' | 'low';

export interface PictureDownloadOptions {
  width?: number;
  height?: number;
  keepAspectRatio?: boolean;
  format?: 'png' | 'jpeg';
  compressionLevel?: CompressionLevel;
}

export interface PictureWork {
  /** Converts a HEIC photo to JPEG. Other pictures are returned unchanged. */
  convertHeic(picture: NamedBlob, turn?: PictureTurn): Promise<File>;
  prepareForUpload(picture: NamedBlob, turn?: PictureTurn): Promise<File>;
  /** A data URL with a small version of the picture, for use as a reference when generating. */
  toReferenceDataUrl(picture: NamedBlob): Promise<string>;
  /** A data URL with the first frame of the clip. */
  firstFrameOf(clip: Blob): Promise<string>;
  convertForDownload(picture: Blob, options?: PictureDownloadOptions): Promise<Blob>;
}

export interface CurrentTimeZone {
  /** The IANA name of the device's current time zone. */
  zone(): string;
}

export interface KeptPictures {
  /** The address from which a picture of the site can be shown. */
  source(address: string): string;
  forget(): void;
}
