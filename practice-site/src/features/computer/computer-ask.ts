import type {
  BrowserRequestArguments,
  BrowserRequestKind,
} from '@velmora/core/browser-request/browser-request-kinds';
import type { FolderArguments, FolderKindWord } from '@velmora/core/work-folder/folder-request-kinds';

/** A request for one Computer, before the site has signed it. */
export type ComputerAsk = { computerId: string } & AskOptions &
  (
    | (FolderStep & { folderPath: string; wslDistribution?: string | null; conversationId?: string })
    | (BrowserStep & { conversationId: string })
  );

export interface AskOptions {
  /** The request's id. Only tests set it, so that they can cancel the request or announce it again. */
  id?: string;
  /** How long until it expires, which also stops it while it runs. */
  seconds?: number;
  /** Cancels it. */
  signal?: AbortSignal;
}

export type FolderStep = {
  [Kind in FolderKindWord]: { kind: Kind; arguments: FolderArguments<Kind> };
}[FolderKindWord];

export type BrowserStep = {
  [Kind in BrowserRequestKind]: { kind: Kind; arguments: BrowserRequestArguments<Kind> };
}[BrowserRequestKind];
