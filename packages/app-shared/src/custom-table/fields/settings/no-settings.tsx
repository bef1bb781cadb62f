import { FIELD_SETTINGS_WORDS } from '@velmora/core/custom-table/field-editor/field-settings-words';

/** What the drawer of a card shows that has nothing to set. */
export const NoSettings = () => <p className="text-xs text-muted">{FIELD_SETTINGS_WORDS.none}</p>;
