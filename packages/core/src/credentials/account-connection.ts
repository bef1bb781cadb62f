import { settingsPath } from '../settings/settings-tabs';

/** The services whose accounts can be connected, in the order of their buttons. */
export const ACCOUNT_SERVICES = ['github', 'google'] as const;
export type AccountService = (typeof ACCOUNT_SERVICES)[number];

export const CREDENTIAL_ADD_LABEL = '＋ 新增憑證';
export const PAGE_CONNECT_LABEL = '＋ 連結粉專';
export const CREDENTIAL_PLACES_FAILED = '讀不到可以存放的位置，請重新整理。';

/** The page of the site on which accounts and pages are connected. */
export const SITE_CONNECT_PATH = settingsPath('credentials');

export interface AccountConnectWords {
  button: string;
  title: string;
  intro: string;
  /** The label of the link that leads to the service. */
  go: string;
  notes: readonly string[];
  /** The parts of an account that can be permitted separately. */
  services?: readonly { value: string; label: string }[];
}

export const ACCOUNT_CONNECT_WORDS: Record<AccountService, AccountConnectWords> = {
  github: {
    button: '＋ 連結 GitHub',
    title: '連結 GitHub 帳號',
    intro: '連結時會跳到 GitHub 讓你授權。授權後，AI Agent 和任務環境就能使用你的儲存庫。',
    go: '用 GitHub 連結',
    notes: ['完成後會回到憑證頁面。', '能使用哪些儲存庫，由你在 GitHub 上選擇。'],
  },
  google: {
    button: '＋ 連結 Google',
    title: '連結 Google 帳號',
    intro: '連結時會跳到 Google 讓你選帳號並授權。',
    go: '用 Google 連結',
    notes: ['完成後會回到憑證頁面。', '之後想增減服務，請按「重新連結」，再授權一次。'],
    services: [
      { value: 'drive', label: '雲端硬碟' },
      { value: 'calendar', label: '行事曆' },
      { value: 'gmail', label: 'Gmail' },
    ],
  },
};

/** The names of the permitted parts. A part that this build does not know is shown by its raw value. */
export function grantedServicesLine(services: readonly string[]): string {
  const known = ACCOUNT_SERVICES.flatMap((service) => ACCOUNT_CONNECT_WORDS[service].services ?? []);
  const labelOf = (value: string) => known.find((each) => each.value === value)?.label ?? value;
  return `可以使用：${services.map(labelOf).join('、')}`;
}

/**
 * When the person returns from connecting a GitHub account, the site adds `install=github` to the page's address if the
 * account has not opened any repository yet. The page then shows this hint and link.
 */
const INSTALL_HINT_KEY = 'install';
export const GITHUB_INSTALL_MARK = 'github';
export const GITHUB_INSTALL_HINT =
  'GitHub 帳號已經連結，但還沒有開放任何儲存庫。請到 GitHub 選擇要開放的儲存庫。';
export const GITHUB_INSTALL_LINK = '在 GitHub 選擇儲存庫';

export const RETIRED_GRANT_HINT =
  'Google 還留著這個網站以前的授權，所以這次沒有連結成功。請先到 Google 移除舊的授權，再連結一次。';
export const RETIRED_GRANT_LINK = '到 Google 移除舊的授權';
export const GOOGLE_CONNECTIONS_URL = 'https://myaccount.google.com/connections';

export const installHintOf = (search: string): string | null =>
  new URLSearchParams(search).get(INSTALL_HINT_KEY);

export function withoutInstallHint(search: string): string {
  const query = new URLSearchParams(search);
  query.delete(INSTALL_HINT_KEY);
  return query.size > 0 ? `?${query}` : '';
}

export const showsRetiredGrantHint = (search: string): boolean =>
  new URLSearchParams(search).get('google') === 'retired-grant';

/** The address for connecting an account with only these services permitted. */
export function withServices(address: string, services: readonly string[]): string {
  const added = new URLSearchParams(services.map((service) => ['services[]', service])).toString();
  return added === '' ? address : `${address}${address.includes('?') ? '&' : '?'}${added}`;
}
