import type { StoreApi } from 'zustand/vanilla';

export interface RowModalClose {
  /** `asking`: the question stands whether to discard the new row. */
  store: StoreApi<{ asking: boolean }>;
  /** Settles once it is known whether the box closed. */
  requestClose(): Promise<void>;
  discard(): void;
  keepFilling(): void;
}
