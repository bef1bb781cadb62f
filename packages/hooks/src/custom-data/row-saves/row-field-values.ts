import type { FieldValues } from '@velmora/core/custom-data/row/custom-data-row';
import type { StoreApi } from 'zustand/vanilla';

/** The edits of a row's fields that the site does not hold yet. */
export interface RowFieldValues {
  store: StoreApi<{
    /** By field id, Default Values of a new row included. */
    pending: FieldValues;
    /** The person changed a field in this box. */
    realEdit: boolean;
  }>;
  change(fieldId: number, value: unknown): void;
  /** Puts in a Default Value, which by itself makes no row and starts no save. */
  seed(fieldId: number, value: unknown): void;
  /** Settles once all that waited at the call was sent or has failed. */
  flush(): Promise<void>;
  forget(): void;
  hasRealEdit(): boolean;
}
