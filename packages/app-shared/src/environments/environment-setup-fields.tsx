/*
 * Draws two text boxes that keep no text of their own: the caller holds both texts in `value` and
 * receives every edit with the name of its field. Both boxes come from the same helper, so they
 * share their settings, and each has its help text and error line below it.
 */
import type { SetupTexts } from '@velmora/core/ai-agent/environments/environment-setup';
import { ENVIRONMENT_SETUP_WORDS as WORDS } from '@velmora/core/ai-agent/environments/environment-setup-words';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { type ReactNode, useId } from 'react';
import { ErrorLine } from './error-line';

export interface EnvironmentSetupFieldsProps {
  value: SetupTexts;
  onChange(field: keyof SetupTexts, text: string): void;
  /**
   * May be left out by a caller that has no errors to show. Both error lines then draw nothing.
   */
  errors?: Readonly<Record<keyof SetupTexts, string | null>>;
  disabled?: boolean;
  /**
   * Placed inside the label of the Setup Script, after its error line.
   */
  underSetupScript?: ReactNode;
}

/** The Setup Script and the Environment Variables of a Cloud Environment. */
export function EnvironmentSetupFields({
  value,
  onChange,
  errors,
  disabled = false,
  underSetupScript,
}: EnvironmentSetupFieldsProps) {
  // Makes the ids unique when these fields are on the page twice.
  const id = useId();

  // A plain function and not a component. A component defined here would be a new type on each
  // render, so React would replace the text box and the caret would be lost while typing. The id
  // is `id` followed by the field name, and has to match the `htmlFor` of the labels below.
  const box = (field: keyof SetupTexts, testId: string) => (
    <Textarea
      id={id + field}
      data-test={testId}
      rows={6}
      className="font-mono"
      spellCheck={false}
      autoCapitalize="off"
      autoComplete="off"
      autoCorrect="off"
      disabled={disabled}
      value={value[field]}
      onChange={(text) => onChange(field, text)}
    />
  );

  return (
    <>
      <Label label={WORDS.setupScript} htmlFor={`${id}setupScript`}>
        {box('setupScript', 'environment-setup-script')}
        <StatusText size="xs">{WORDS.setupScriptHelp}</StatusText>
        <ErrorLine words={errors?.setupScript} testId="environment-setup-script-error" />
        {underSetupScript}
      </Label>
      <Label label={WORDS.environmentVariables} htmlFor={`${id}environmentVariables`}>
        {box('environmentVariables', 'environment-variables')}
        <StatusText size="xs">{WORDS.environmentVariablesHelp}</StatusText>
        <StatusText size="xs" tone="warning">
          {WORDS.plainTextWarning}
        </StatusText>
        <ErrorLine words={errors?.environmentVariables} testId="environment-variables-error" />
      </Label>
    </>
  );
}
