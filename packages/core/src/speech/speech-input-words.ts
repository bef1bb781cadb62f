/**
 * Holds the texts about recording speech, and formats the length of a recording.
 */
export const SPEECH_INPUT_WORDS = {
  tooShort: '錄音太短，沒有送出。',
  noWords: '沒有聽到聲音。',
  failed: '無法把錄音轉成文字。',
  kept: '連線中斷，錄音還留著。再按一次麥克風就會再送出，可能會再扣一次點數。',
  browserMicrophoneRefused: '無法使用麥克風，請在系統設定中允許後再試。',
  cancel: '取消錄音',
} as const;

/** Minutes and seconds, such as "1:05". Only complete seconds count. */
export function recordedTimeOf(elapsedMs: number): string {
  // A negative time counts as 0. 65,900 ms gives 65 seconds, so "1:05".
  const seconds = Math.max(0, Math.floor(elapsedMs / 1000));
  // Minutes do not roll over into hours: one hour is "60:00".
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
