import type { TemplateNumbers } from '@velmora/core/template/template-records';
import { TEMPLATE_SWITCH_LABEL, templateNumbersWords } from '@velmora/core/template/template-words';
import { StatusText } from '@velmora/ui/form/status-text';
import { ToggleWithNote } from '@velmora/ui/form/choices/toggle-with-note';

export interface TemplateSwitchView {
  on: boolean;
  mayChange: boolean;
  note: string;
  /** The reason why the switch may not be turned on. Null if it may. */
  refusal: string | null;
  numbers: TemplateNumbers | null;
  onChange: (on: boolean) => void;
  testId: string;
}

/** The switch 作為範本分享. The form around it stores and saves the value. */
export function TemplateShareSwitch({ view }: { view: TemplateSwitchView }) {
  const { refusal, numbers, testId } = view;
  return (
    <div className="flex flex-col gap-1">
      <ToggleWithNote
        title={TEMPLATE_SWITCH_LABEL}
        note={view.note}
        pressed={view.on}
        disabled={!view.mayChange}
        onPressedChange={view.onChange}
        data-test={testId}
      />
      {/* Aligned with the label of the switch. */}
      <div className="flex flex-col gap-1 pl-11.5 empty:hidden">
        {refusal !== null && (
          <StatusText size="xs" data-test={`${testId}-refusal`}>
            {refusal}
          </StatusText>
        )}
        {numbers && <TemplateNumbersLine numbers={numbers} />}
      </div>
    </div>
  );
}

export function TemplateNumbersLine({ numbers }: { numbers: TemplateNumbers }) {
  return (
    <StatusText size="xs" data-test="template-numbers">
      {templateNumbersWords(numbers)}
    </StatusText>
  );
}
