import type { BuiltInBrowser } from './built-in-browser';
import type { FolderPicking } from './folder-picking';
import type { GooglePicker } from './google-picker';
import type { LocalFolderActions } from './local-folder-actions';

/**
 * Everything that only the client itself can do. Each client hands its own record down the tree of
 * screens; the screens never reach the device by themselves.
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

/** Whether the device, or the site, can be reached. */
export interface Connectivity {
  isOnline(): boolean;
  /** The listener hears each change, not the state at the start. Returns the function that unsubscribes. */
  subscribe(listener: (online: boolean) => void): () => void;
  /** Looks again, where the client can. */
  recheck?(): Promise<boolean>;
}

export interface SitePages {
  /** The full address of the site's page at `path`, which begins with "/". */
  address(path: string): string;
  /** The origin of the site that the client calls. */
  origin(): string;
}

export interface AskToConfirm {
  ask(question: string): Promise<boolean>;
}

/** For what must be read before the person goes on. Most messages are toasts. */
export interface AlertBox {
  tell(words: string): void;
}

/** Small texts kept on this device. */
export interface LocalMemory {
  read(key: string): string | null;
  write(key: string, value: string): void;
  keys(): string[];
  forget(key: string): void;
}

export interface LinkOpening {
  /** Answers whether it opened the link, and never rejects. */
  open(href: string): Promise<boolean>;
}

/** Only for a client whose pages the site serves: no other may run a script of Google's. */
export interface DrivePicking {
  /** The origin of the page that shows the chooser. */
  origin(): string;
  load(): Promise<GooglePicker>;
}

/** A file made on this device. */
export type MadeFile = { name: string; type: string } & ({ text: string } | { bytes: BlobPart });

export interface SiteFileDownload {
  /** Keeps a file that the site serves. */
  saveAddress(file: { address: string; name: string }): void | Promise<void>;
}

export interface FileDownload extends SiteFileDownload {
  save(file: MadeFile): void | Promise<void>;
}

/** Where one PUT sends a file's bytes, as the site answered it for that one file. */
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
  /** The id that the site gives this computer. Rejects when none can be had. */
  id(): Promise<string>;
  subscribe(listener: (id: string) => void): () => void;
}

export interface SoundClip {
  /** The clip's bytes in base64. */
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
  /** Called, where present, once a recorded file is done with. */
  release?(file: File): void;
}

export interface Clipboard {
  /** False when the device refused. */
  writeText(text: string): Promise<boolean>;
}

/** A picture, a clip or a file: bytes under a name. */
export type NamedBlob = Blob & { readonly name: string };

/** Who waits for a picture, so that one long list does not hold up another. */
export interface PictureTurn {
  waiter?: string;
  /** Of an upload that nobody watches: it goes after every picture that somebody does. */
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
  /** The same picture, as a JPEG when it was a HEIC photo. */
  convertHeic(picture: NamedBlob, turn?: PictureTurn): Promise<File>;
  prepareForUpload(picture: NamedBlob, turn?: PictureTurn): Promise<File>;
  /** A data address of the small picture that a make refers to. */
  forMake(picture: NamedBlob): Promise<string>;
  /** A data address of the clip's first frame. */
  firstFrameOf(clip: Blob): Promise<string>;
  convertForDownload(picture: Blob, options?: PictureDownloadOptions): Promise<Blob>;
}

export interface CurrentTimeZone {
  /** The device's time zone by its IANA name, read anew at each call. */
  zone(): string;
}

export interface KeptPictures {
  /** The address to draw a picture of the site from. */
  source(address: string): string;
  forget(): void;
}
