/**
 * Lists the scopes and lifetimes of a personal token, and turns the form's draft into the request
 * body. The types are derived from the two lists, so a new entry reaches the form, the types and
 * the request's validation together.
 */
export const ACCESS_SCOPES = [
  { value: 'push', label: '在這台裝置接收你的通知', startsTicked: true },
  { value: 'workspace', label: '使用你的工作區', startsTicked: false },
  { value: 'assets', label: '讀取你資源中的圖片', startsTicked: false },
] as const;

export const PERSONAL_TOKEN_LIFETIMES = [
  { value: '30-days', label: '30 天' },
  { value: '90-days', label: '90 天' },
  { value: '1-year', label: '1 年' },
  { value: 'never', label: '永不過期' },
] as const;

export type AccessScope = (typeof ACCESS_SCOPES)[number]['value'];
export type PersonalTokenLifetime = (typeof PERSONAL_TOKEN_LIFETIMES)[number]['value'];

export const DEFAULT_PERSONAL_TOKEN_LIFETIME: PersonalTokenLifetime = '90-days';
export const PERSONAL_TOKEN_NAME_MAX_LENGTH = 255;

export interface PersonalTokenDraft {
  name: string;
  /**
   * Has a key for each scope, ticked or not, while the request lists just the ticked ones.
   */
  scopes: Record<AccessScope, boolean>;
  lifetime: PersonalTokenLifetime;
}

export interface NewPersonalToken {
  name: string;
  scopes: AccessScope[];
  lifetime: PersonalTokenLifetime;
}

/**
 * At the start `push` is true, and `workspace` and `assets` are false.
 */
export const startingPersonalTokenDraft = (): PersonalTokenDraft => ({
  name: '',
  scopes: Object.fromEntries(
    ACCESS_SCOPES.map(({ value, startsTicked }) => [value, startsTicked]),
  ) as PersonalTokenDraft['scopes'],
  lifetime: DEFAULT_PERSONAL_TOKEN_LIFETIME,
});

/**
 * The scopes follow the order of `ACCESS_SCOPES`, not the order of ticking. The name is not
 * trimmed here.
 */
export const newPersonalTokenOf = ({ name, scopes, lifetime }: PersonalTokenDraft): NewPersonalToken => ({
  name,
  scopes: ACCESS_SCOPES.map(({ value }) => value).filter((scope) => scopes[scope]),
  lifetime,
});

/**
 * Narrows a plain string, such as the value of a select, without a cast.
 */
export const isPersonalTokenLifetime = (value: string): value is PersonalTokenLifetime =>
  PERSONAL_TOKEN_LIFETIMES.some((lifetime) => lifetime.value === value);
