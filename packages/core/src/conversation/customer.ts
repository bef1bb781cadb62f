import { isFilledText } from '../is-filled-text';
import { isRecord } from '../is-record';
import type { Conversation } from './conversation';

type CustomerChat = Pick<Conversation, 'title' | 'metadata' | 'external_platform'> | null | undefined;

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

/** The name of the platform channel that a customer chat came in on. */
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

/** The platform's own address, which may have expired. */
export function customerAvatarUrl(conversation: CustomerChat): string | null {
  return filledTextOrNull(customerOf(conversation).avatar_url);
}

export interface CustomerProfileError {
  reason: string;
  /** The platform's own words. */
  message?: string;
}

/** Why the last refresh of the customer's profile brought no name. */
export function getCustomerProfileError(conversation: CustomerChat): CustomerProfileError | null {
  const error = conversation?.metadata?.external_profile_error;
  if (!isRecord(error) || !isFilledText(error.reason)) return null;
  return { reason: error.reason, ...(isFilledText(error.message) && { message: error.message }) };
}

function customerOf(conversation: CustomerChat): Record<string, unknown> {
  const customer = conversation?.metadata?.external_user;
  return isRecord(customer) ? customer : {};
}

function filledTextOrNull(value: unknown): string | null {
  return isFilledText(value) ? value : null;
}
