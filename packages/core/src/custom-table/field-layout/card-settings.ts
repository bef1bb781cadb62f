import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { fieldTypeTraits } from '../field/field-type-traits';
import { affixSide, takesAffix } from './field-affix';
import { fittingDefault, misfitLineOf, type FieldWithDefault } from './fitting-default';
import type { CardSettings, FieldLayoutEntry } from './field-layout';

/** The default value of a 人員 field that means the person who makes the row. */
export const CURRENT_USER = 'current_user';

/** Why the default filter cannot be switched on. The site uses the same text when it refuses. */
export const SWITCH_WITHOUT_DEFAULT = '先設定預設篩選值，才能開啟。';

/** The longest default values that the site accepts for 標題 and 內容. */
export const TITLE_DEFAULT_MAX_LENGTH = 255;
export const BODY_DEFAULT_MAX_LENGTH = 2000;

type FieldOfCard = FieldWithDefault;

/** The field to which settings belong. */
export type SettingsCard = 'title' | 'content' | { field: FieldOfCard };

export type CardSettingKey = keyof CardSettings;

interface SettingRule {
  /** Whether the setting can be used for this field. */
  takes: (card: SettingsCard) => boolean;
  /** Returns the value to store. Undefined if it means nothing, such as an empty text. */
  clean: (value: unknown) => unknown;
}

export const isFilledByPeople = ({ type }: FieldOfCard): boolean => fieldTypeTraits(type).takesWrites;

export const isCardFilledByPeople = (card: SettingsCard): boolean => ofField(card, isFilledByPeople) ?? true;

const takesDefaultValue = (card: SettingsCard): boolean =>
  ofField(card, ({ type }) => fieldTypeTraits(type).takesDefaultValue) ?? true;

const takesDefaultFilter = (card: SettingsCard): boolean =>
  ofField(card, ({ type }) => fieldTypeTraits(type).takesDefaultFilterValue) ?? card === 'title';

const affixRule: SettingRule = {
  takes: (card) => ofField(card, takesAffix) ?? false,
  clean: (value) => affixSide(value) ?? undefined,
};
const onlyTrue = (value: unknown) => (value === true ? true : undefined);

const RULES: Record<CardSettingKey, SettingRule> = {
  prefix: affixRule,
  suffix: affixRule,
  required: { takes: isCardFilledByPeople, clean: onlyTrue },
  default_value: { takes: takesDefaultValue, clean: (value) => (saysNothing(value) ? undefined : value) },
  default_filter: {
    takes: takesDefaultFilter,
    clean: (value) => (isPlainRecord(value) && Object.keys(value).length > 0 ? { ...value } : undefined),
  },
  keeps_default_filter: { takes: takesDefaultFilter, clean: onlyTrue },
};

/** Null for a setting that this build does not know. */
export const ruleOf = (key: string): SettingRule | null =>
  Object.hasOwn(RULES, key) ? RULES[key as CardSettingKey] : null;

export const takesSetting = (key: CardSettingKey, card: SettingsCard): boolean => RULES[key].takes(card);

export function cardSettingsOf(entry: FieldLayoutEntry): CardSettings {
  const { entry: _token, width: _width, hidden: _hidden, ...stored } = entry;
  const settings = keptEntries(stored, (key, value) => {
    const rule = ruleOf(key);
    return rule ? rule.clean(value) : value;
  });
  if (settings.default_filter === undefined) delete settings.keeps_default_filter;
  return settings;
}

/**
 * Settings that this build does not know are kept, because it cannot tell for which fields they are meant. A default value
 * that somebody has typed is kept too, even if it does not suit the field.
 */
export const settingsForCard = (settings: CardSettings, card: SettingsCard): CardSettings =>
  keptEntries(settings, (key, value) => {
    if (ruleOf(key)?.takes(card) === false) return undefined;
    if (key !== 'default_value' || typeof card === 'string' || misfitLineOf(card.field, value)) return value;
    return fittingDefault(card.field, value);
  });

/** Changes one setting. If the new value means nothing, the setting is removed. */
export function withCardSetting(settings: CardSettings, key: CardSettingKey, value: unknown): CardSettings {
  const changed = keptEntries({ ...settings, [key]: value }, (each, kept) =>
    each === key ? RULES[key].clean(kept) : kept,
  );
  if (changed.default_filter === undefined) delete changed.keeps_default_filter;
  return changed;
}

/**
 * The settings to store after the settings dialog of a field was confirmed. Those that do not suit its current type are
 * kept, so that they apply again if the type is changed back.
 */
export const appliedSettings = (
  kept: CardSettings,
  applied: CardSettings,
  card: SettingsCard,
): CardSettings => ({
  ...keptEntries(kept, (key, value) => (ruleOf(key)?.takes(card) === false ? value : undefined)),
  ...applied,
});

/** The site accepts people as ids, but returns them as objects. */
export function settingsAsSent(settings: CardSettings): CardSettings {
  const { default_value: value, default_filter: filter } = settings;
  const { people: _people, ...wire } = filter ?? {};
  return {
    ...settings,
    ...(filter && { default_filter: wire }),
    ...(value !== undefined && { default_value: Array.isArray(value) ? value.map(asSent) : asSent(value) }),
  };
}

function ofField<Answer>(card: SettingsCard, read: (field: FieldOfCard) => Answer): Answer | null {
  return typeof card === 'string' ? null : read(card.field);
}

/** Replaces each value with the result of `kept`, and leaves out undefined ones. */
function keptEntries(record: object, kept: (key: string, value: unknown) => unknown): CardSettings {
  const entries = Object.entries(record).map(([key, value]) => [key, kept(key, value)] as const);
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined));
}

const saysNothing = (value: unknown) =>
  value === null ||
  value === undefined ||
  (typeof value === 'string' && value.trim() === '') ||
  (Array.isArray(value) && value.length === 0);

const asSent = (value: unknown): unknown =>
  isPlainRecord(value) && isFilledText(value.id) && 'name' in value ? value.id : value;
