import { isFilledText } from '../text/is-filled-text';
import { isRecord } from '../value/is-record';
import type { Conversation } from './conversation';

type CustomerChat =
  | Partial<Pick<Conversation, 'title' | 'metadata' | 'external_platform'>>
  | null
  | undefined;

const PLATFORMS = new Map([
  ['line', { label: 'LINE', colorClass: 'text-[#06c755]' }],
  ['facebook', { label: 'Facebook', colorClass: 'text-[#0866ff] dark:text-[#4d94ff]' }],
  ['instagram', { label: 'Instagram', colorClass: 'text-[#e1306c] dark:text-[#f0608f]' }],
]);

export function getPlatformLabel(platform: string | null | undefined): string {
  return PLATFORMS.get(platform ?? '')?.label ?? '外部';
}

export function getPlatformColorClass(platform: string | null | undefined): string {
  return PLATFORMS.get(platform ?? '')?.colorClass ?? 'text-muted';
}

/** The name of the platform channel through which the customer writes. */
export function getExternalChannelName(conversation: CustomerChat): string | null {
  return filledTextOrNull(conversation?.metadata?.external_channel_name);
}

export function customerDisplayName(conversation: CustomerChat): string {
  return (
    filledTextOrNull(conversation?.title) ??
    filledTextOrNull(customerOf(conversation).name) ??
    `${getPlatformLabel(conversation?.external_platform)} 客戶`
  );
}

/** An address at the platform. It may have expired. */
export function customerAvatarUrl(conversation: CustomerChat): string | null {
  return filledTextOrNull(customerOf(conversation).avatar_url);
}

export interface CustomerProfileError {
  reason: string;
  /** The error message of the platform. */
  message?: string;
}

/** Why the last refresh of the customer's profile returned no name. */
export function getCustomerProfileError(conversation: CustomerChat): CustomerProfileError | null {
  const error = conversation?.metadata?.external_profile_error;
  if (!isRecord(error) || !isFilledText(error.reason)) return null;
  return { reason: error.reason, ...(isFilledText(error.message) && { message: error.message }) };
}

export const CUSTOMER_REFRESH_FAILED = '更新失敗，請稍後再試。';

/** The message after a refresh of the profile. Null if it succeeded. */
export function customerRefreshFailure(refreshed: CustomerChat): string | null {
  const error = getCustomerProfileError(refreshed);
  if (!error) return null;
  const line =
    error.reason === 'access_denied'
      ? '平台不讓這個 app 讀取客戶名稱。'
      : '平台沒有回傳客戶資訊，請稍後再試。';
  return error.message ? `${line}（平台訊息：${error.message}）` : line;
}

/** A warning for the console. It tells the channel's administrator why a customer has no name. */
export function customerProfileWarning(conversation: Conversation): string | null {
  const error = conversation.type === 'external' ? getCustomerProfileError(conversation) : null;
  if (!error) return null;
  const platform = getPlatformLabel(conversation.external_platform);
  const why = [error.reason, error.message].filter(Boolean).join(', ');
  return `[customer] ${platform} gave no name for conversation ${conversation.id}: ${why}`;
}

function customerOf(conversation: CustomerChat): Record<string, unknown> {
  const customer = conversation?.metadata?.external_user;
  return isRecord(customer) ? customer : {};
}

function filledTextOrNull(value: unknown): string | null {
  return isFilledText(value) ? value : null;
}
