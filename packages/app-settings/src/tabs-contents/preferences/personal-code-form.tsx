/*
 * Connects the state and actions from usePersonalCodeForm to the shared CodeForm, adding only the
 * words for a personal code.
 */
import { PERSONAL_CODE_LABEL, PERSONAL_CODE_RENAMES } from '@velmora/core/settings/account/personal-code';
import { usePersonalCodeForm } from '@velmora/hooks/settings/account/use-personal-code-form';
import { CodeForm } from '../code-form';

export function PersonalCodeForm() {
  return <CodeForm label={PERSONAL_CODE_LABEL} renames={PERSONAL_CODE_RENAMES} {...usePersonalCodeForm()} />;
}
