import { FIELD_SETTINGS_WORDS } from '@velmora/core/custom-table/field-editor/field-settings-words';

/** Shown in the card of a field without settings. */
export const NoSettings = () => <p className="text-xs text-muted">{FIELD_SETTINGS_WORDS.none}</p>;
