/*
 * Binds the template share switch to the `boxes` of a row's draft store. Flipping it edits the
 * draft and sends nothing from here, so the choice waits until the form is saved.
 */
import { TemplateShareSwitch } from '@velmora/app-shared/template/template-share-switch';
import type { SharingBoxes } from '@velmora/core/ai-agent/settings/lists/template-sharing';
import type { TemplateNumbers } from '@velmora/core/template/template-records';
import type { RowDraftStore } from '@velmora/hooks/form/row-draft';
import { useStore } from 'zustand';

export interface RowTemplateSwitchProps<Row> {
  store: RowDraftStore<Row, SharingBoxes>;
  note: string;
  numbers: TemplateNumbers | null;
  testId: string;
}

/** The switch 作為範本分享, below the Grant List of an agent or a skill. */
export function RowTemplateSwitch<Row>({ store, ...view }: RowTemplateSwitchProps<Row>) {
  // Each selector returns a single value, so an edit of another field does not render the switch
  // again.
  const on = useStore(store, ({ boxes }) => boxes.sharedAsTemplate);
  const mayChange = useStore(store, ({ boxes }) => boxes.mayShare);
  const onChange = (sharedAsTemplate: boolean) => store.getState().edit({ sharedAsTemplate });
  return (
    <div className="pt-2">
      <TemplateShareSwitch view={{ ...view, on, mayChange, refusal: null, onChange }} />
    </div>
  );
}
