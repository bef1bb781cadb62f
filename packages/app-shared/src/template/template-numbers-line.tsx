/*
 * Shows the numbers of one template as an extra-small status line, with the wording left to
 * `templateNumbersWords`.
 */
import type { TemplateNumbers } from '@velmora/core/template/template-records';
import { templateNumbersWords } from '@velmora/core/template/template-words';
import { StatusText } from '@velmora/ui/form/status-text';

export function TemplateNumbersLine({ numbers }: { numbers: TemplateNumbers }) {
  return (
    <StatusText size="xs" data-test="template-numbers">
      {templateNumbersWords(numbers)}
    </StatusText>
  );
}
