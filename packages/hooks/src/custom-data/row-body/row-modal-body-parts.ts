import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import type { StoreApi } from 'zustand/vanilla';
import type { RowBirth } from '../row-saves/row-birth';
import type { SaveHintLine } from '../row-saves/row-save-hint';
import type { RowBodyPort, RowBodySnapshot } from './row-body-port';

/** What a row's box hands to its body. */
export interface RowModalBodyOptions {
  http: HttpClient;
  socketId(): string | null;
  through(): ViewRef | null;
  canEdit(): boolean;
  bodyRequired(): boolean;
  /** A required card is empty, and keeps the new row from being made. */
  holdsBirth(): boolean;
  birth: RowBirth;
  hint: SaveHintLine;
  showSavedRow(answered: CustomDataRow, written: Partial<CustomDataRow>): void;
  readAgain(): Promise<void>;
  recheckHold(): void;
  bodyChangedForHold(): void;
  revealHold(): void;
}

/** The saves of the body on screen, as the box reads them. */
export interface RowBodyCopy {
  /** The body of a new row waits for an empty required card. */
  store: StoreApi<{ heldWaits: boolean }>;
  /** Settles when all that waited at the call was sent or has failed. */
  flush(): Promise<void>;
  /** False after a write of the Cached Copy failed, until one goes through. */
  saved(): boolean;
  waiting(): boolean;
  hasRealEdit(): boolean;
  releaseHeld(): void;
}

export interface RowModalBody {
  port: RowBodyPort;
  /** Null while no body is on screen. */
  copyNow(): RowBodyCopy | null;
  snapshot: StoreApi<RowBodySnapshot>;
  /** Works the port's state out again. Called after every check of the required cards. */
  afterCheck(): void;
  /** Puts a body into the editor that 版本紀錄 restored, and saves it as this window's own. */
  landRestoredBody(body: BodyDoc): void;
  /** Sends what the body still holds, as the box is taken away. */
  pullOut(): Promise<void>;
}
