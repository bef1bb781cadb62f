import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';
import { BulkFieldBox } from './bulk-field-box';
import { BulkStepQuestion } from './bulk-step-question';

/** The question of a bulk change. It does not belong to the toolbar, which goes with its view. */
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
