import { ErrorStrip } from '@velmora/app-shared/layout/notice-strip';
import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';

/** A failed read of the rows, or a failed save. */
export function ErrorLine() {
  const { errorLine } = useDataset().stores;
  const text = useStore(errorLine.store, (state) => state.text);
  return <ErrorStrip data-test="dataset-error-line" text={text} onClose={errorLine.clear} />;
}
