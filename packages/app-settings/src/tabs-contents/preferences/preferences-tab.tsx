/*
 * The preferences tab puts the theme choice, the personal code, the blocked people and the
 * deletion of the account below one another. A picked theme goes straight into the shared theme
 * store, and the tab draws itself again from that store, so it keeps no copy of the mode.
 */
import { isThemeMode } from '@velmora/core/look/theme-mode';
import { PERSONAL_CODE_LABEL, PERSONAL_CODE_RENAMES } from '@velmora/core/settings/account/personal-code';
import { themeStore } from '@velmora/core/web/theme/theme';
import { THEME_CHOICES, THEME_LABEL } from '@velmora/core/web/theme/theme-store';
import { usePersonalCodeForm } from '@velmora/hooks/settings/account/use-personal-code-form';
import { Label } from '@velmora/ui/form/label';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';
import { useStore } from 'zustand';
import { CodeForm } from '../code-form';
import { BlockedPeopleSection } from './blocked-people-section';
import { DeleteAccountSection } from './delete-account-section';

export function PreferencesTab() {
  // Selecting only the mode means that other changes in the store do not draw the tab again.
  const mode = useStore(themeStore, (theme) => theme.mode);

  return (
    <div className="max-w-160 space-y-6">
      <Label label={THEME_LABEL}>
        <RadioGroup
          aria-label={THEME_LABEL}
          options={THEME_CHOICES}
          value={mode}
          onValueChange={(picked) => isThemeMode(picked) && themeStore.getState().setTheme(picked)}
        />
      </Label>
      <PersonalCodeForm />
      <BlockedPeopleSection />
      <DeleteAccountSection />
    </div>
  );
}

export function PersonalCodeForm() {
  return <CodeForm label={PERSONAL_CODE_LABEL} renames={PERSONAL_CODE_RENAMES} {...usePersonalCodeForm()} />;
}
