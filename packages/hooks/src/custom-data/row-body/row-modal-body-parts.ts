import type { CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import type { StoreApi } from 'zustand/vanilla';
import type { RowCreation } from '../row-modal/row-creation';
import type { SaveHintLine } from '../row-modal/row-save-hint';
import type { RowBodyPort, RowBodySnapshot } from './row-body-port';

/** What the dialog of a row provides for its body. */
export interface RowModalBodyOptions {
  http: HttpClient;
  socketId(): string | null;
  /** The view in which the row is open. */
  through(): ViewRef | null;
  canEdit(): boolean;
  bodyRequired(): boolean;
  /** Whether a new row cannot be created because a required card is empty. */
  preventsCreation(): boolean;
  creation: RowCreation;
  hint: SaveHintLine;
  showSavedRow(answered: CustomDataRow, written: Partial<CustomDataRow>): void;
  readAgain(): Promise<void>;
  recheckHold(): void;
  revealHold(): void;
}

/** The state of the body's saves, for the dialog. */
export interface RowBodySaves {
  /** `heldWaits` is true while the body of a new row cannot be saved because a required card is empty. */
  store: StoreApi<{ heldWaits: boolean }>;
  /** Resolves when everything that was unsent at the call was sent or has failed. */
  flush(): Promise<void>;
  waiting(): boolean;
  hasRealEdit(): boolean;
  releaseHeld(): void;
}

export interface RowModalBody {
  port: RowBodyPort;
  /** Null while no body is on the screen. */
  savesNow(): RowBodySaves | null;
  snapshot: StoreApi<RowBodySnapshot>;
  /** Updates the state of the port. Must be called after each check of the required cards. */
  afterCheck(): void;
  /** Shows a body that was restored from 版本紀錄, and saves it like an edit. */
  showRestoredBody(body: BodyDoc): void;
  /** Sends the remaining changes of the body when the dialog is removed. */
  sendLastChanges(): Promise<void>;
}
