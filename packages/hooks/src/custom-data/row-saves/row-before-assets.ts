import { RequiredCardEmpty } from './row-creation';

export interface RowBeforeAssetsParts {
  requireRow(): Promise<string>;
  onHeld(): void;
}

/** Creates a new row before the first asset is added to its body. Returns false if no asset may be added. */
export const rowBeforeAssets =
  ({ requireRow, onHeld }: RowBeforeAssetsParts) =>
  async (): Promise<boolean> => {
    try {
      await requireRow();
      return true;
    } catch (error) {
      if (error instanceof RequiredCardEmpty) onHeld();
      return false;
    }
  };
