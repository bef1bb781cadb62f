import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';
import { fieldTypeTraits } from '../field/field-type-traits';
import { affixSide, takesAffix } from './field-affix';
import { fittingDefault, type FieldWithDefault } from './fitting-default';
import type { CardSettings, FieldLayoutEntry } from './field-layout';

/** The Default Value of a 人員 field that stands for whoever makes the row. */
export const CURRENT_USER = 'current_user';

/** Why a card cannot fill in its Default Filter Value. The site refuses it in the same words. */
export const SWITCH_WITHOUT_DEFAULT = '先設定預設篩選值，才能開啟。';

/** The site allows no longer Default Value for 標題 and 內容. */
export const TITLE_DEFAULT_MAX_LENGTH = 255;
export const BODY_DEFAULT_MAX_LENGTH = 2000;

type FieldOfCard = FieldWithDefault;

/** The card whose settings are meant. */
export type SettingsCard = 'title' | 'content' | { field: FieldOfCard };

export type CardSettingKey = keyof CardSettings;

interface SettingRule {
  takes: (card: SettingsCard) => boolean;
  /** The value as it is kept, or undefined for one that says nothing. */
  clean: (value: unknown) => unknown;
}

export const aPersonFills = ({ type }: FieldOfCard): boolean => fieldTypeTraits(type).takesWrites;

export const aPersonFillsCard = (card: SettingsCard): boolean => ofField(card, aPersonFills) ?? true;

export const takesDefaultValueCard = (card: SettingsCard): boolean =>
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
  required: { takes: aPersonFillsCard, clean: onlyTrue },
  default_value: { takes: takesDefaultValueCard, clean: (value) => (saysNothing(value) ? undefined : value) },
  default_filter: {
    takes: takesDefaultFilter,
    clean: (value) => (isPlainRecord(value) && Object.keys(value).length > 0 ? { ...value } : undefined),
  },
  keeps_default_filter: { takes: takesDefaultFilter, clean: onlyTrue },
};

/** Null for a setting that is newer than this build. */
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

/** Settings that this build does not know are passed on: it cannot say which cards take them. */
export const settingsForCard = (settings: CardSettings, card: SettingsCard): CardSettings =>
  keptEntries(settings, (key, value) => {
    if (ruleOf(key)?.takes(card) === false) return undefined;
    return key === 'default_value' && typeof card !== 'string' ? fittingDefault(card.field, value) : value;
  });

/** The settings with another value for one of them, as it is kept. A value that says nothing takes the setting off. */
export function withCardSetting(settings: CardSettings, key: CardSettingKey, value: unknown): CardSettings {
  const changed = keptEntries({ ...settings, [key]: value }, (each, kept) =>
    each === key ? RULES[key].clean(kept) : kept,
  );
  if (changed.default_filter === undefined) delete changed.keeps_default_filter;
  return changed;
}

/**
 * What the settings window of a card leaves behind. Settings that the card does not take now are kept, so they are
 * back once its field has the former type again.
 */
export const appliedSettings = (
  kept: CardSettings,
  applied: CardSettings,
  card: SettingsCard,
): CardSettings => ({
  ...keptEntries(kept, (key, value) => (ruleOf(key)?.takes(card) === false ? value : undefined)),
  ...applied,
});

/** The site stores people as ids, and answers them as records. */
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

/** Keeps the entries for which `kept` returns a value, and that value. */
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
