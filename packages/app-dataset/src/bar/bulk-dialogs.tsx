import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';
import { BulkFieldBox } from './bulk-field-box';
import { BulkStepQuestion } from './bulk-step-question';

/**
 * The dialog of a bulk change. It is not a part of the toolbar, because it stays open if somebody deletes the
 * view.
 */
export function BulkDialogs() {
  const question = useStore(useDataset().stores.bulk.question);
  const { asked } = question;
  if (!asked) return null;
  return asked.step === 'edit_field' ? (
    <BulkFieldBox asked={asked} question={question} />
  ) : (
    <BulkStepQuestion step={asked.step} count={asked.picked.count} question={question} />
  );
}
