/*
 * Turns the push states into the labels, words and tones of a settings display, without reading
 * any browser state itself.
 */
import type { PushDiagnostics } from './push-diagnostics';

export const PUSH_SECTION_LABEL = '推播通知';
export const PERMISSION_ROW_LABEL = '通知權限';
export const SUBSCRIPTION_ROW_LABEL = '推播訂閱';

export interface PushStateLine {
  words: string;
  tone: 'on' | 'off' | 'unset' | 'none';
}

export function pushPermissionLine(state: PushDiagnostics['permissionState']): PushStateLine {
  if (state === 'granted') return { words: '已允許', tone: 'on' };
  if (state === 'denied') return { words: '已封鎖', tone: 'off' };
  // Three states share these words, but only "default" gets the tone "unset"; "unknown" and "not
  // supported" get "none".
  return { words: '未設定', tone: state === 'default' ? 'unset' : 'none' };
}

export function pushSubscriptionLine(subscribed: boolean): PushStateLine {
  return subscribed ? { words: '已訂閱', tone: 'on' } : { words: '未訂閱', tone: 'off' };
}

export function offersEnableNotifications(state: PushDiagnostics['permissionState']): boolean {
  return state !== 'granted';
}
