/**
 * Holds the texts for choosing and trying out a voice, two of them built from a value.
 */
export const VOICE_WORDS = {
  setting: '聲音設定',
  source: '語音來源',
  voice: '語音',
  speed: '語速',
  text: '測試文字',
  textPlaceholder: '請輸入想讓 AI 唸出的文字…',
  play: '播放語音',
  converting: '轉換語音中…',
  noSources: '尚未設定任何語音來源的金鑰，目前無法試聽。',
  catalogueFailed: '無法讀取語音清單',
  settingFailed: '無法讀取聲音設定',
  playFailed: '無法播放語音，請稍後再試。',
  saveFailed: '無法儲存聲音設定，請稍後再試。',
} as const;

export const voiceTextHintOf = (most: number) =>
  `按下播放後，這段文字會送到伺服器唸成語音，最多 ${most} 個字。`;

/**
 * Without a name the greeting is a sentence of its own, so no stray comma remains.
 */
export const voiceGreetingOf = (name: string) =>
  name ? `哈囉，${name}！歡迎加入 Velmora！` : '歡迎加入 Velmora！';
