import { HeldBirth } from './row-birth';

export interface RowBeforeAssetsParts {
  requireRow(): Promise<string>;
  onHeld(): void;
}

/** Makes a new row before the first asset goes into its body. With false, no asset may go in. */
export const rowBeforeAssets =
  ({ requireRow, onHeld }: RowBeforeAssetsParts) =>
  async (): Promise<boolean> => {
    try {
      await requireRow();
      return true;
    } catch (error) {
      if (error instanceof HeldBirth) onHeld();
      return false;
    }
  };
