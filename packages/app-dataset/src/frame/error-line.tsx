import { ErrorStrip } from '@velmora/app-shared/layout/notice-strip';
import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';

/** The error message of a failed read of the rows, or of a failed save. */
export function ErrorLine() {
  const { errorLine } = useDataset().stores;
  const text = useStore(errorLine.store, (state) => state.text);
  return (
    // It covers the column titles. If it moved the rows down, a press could reach the wrong row.
    <div className="relative z-20 h-0 shrink-0">
      <div className="absolute inset-x-0 top-0">
        <ErrorStrip data-test="dataset-error-line" text={text} onClose={errorLine.clear} />
      </div>
    </div>
  );
}
