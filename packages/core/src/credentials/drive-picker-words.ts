/*
 * Holds the wording around Google's file chooser and picks the sentence that explains why nothing
 * can be chosen.
 */
import { ownValue } from '../value/own-value';

export const DRIVE_PICKER_LOADING = '讀取中…';
export const DRIVE_PICKER_NOT_FOUND = '找不到這個 Google 帳號，或是你不能看它。';
export const DRIVE_PICKER_CANNOT_OPEN = '讀不到這個 Google 帳號，請稍後再試。';
export const DRIVE_PICKER_WHAT_IT_DOES =
  'AI Agent 只能使用你在這裡選的檔案和資料夾。可以一次選好幾個，也可以之後再來選。';
export const DRIVE_PICKER_ONE_FILE = 'AI Agent 需要使用一個檔案。選了它，AI Agent 才能打開。';
export const DRIVE_PICKER_OPEN_LABEL = '選擇檔案';
export const DRIVE_PICKER_OPEN_AGAIN_LABEL = '再選其他檔案';
export const DRIVE_PICKER_IN_THE_BROWSER_LABEL = '在瀏覽器選擇檔案';
export const DRIVE_PICKER_FAILED = '暫時無法打開 Google 雲端硬碟，請稍後再試。';
export const DRIVE_PICKER_PICKED = '已經開放給 AI Agent：';

/** The reasons why nothing can be picked, by the site's `state`. */
export const DRIVE_PICKER_WHY_NOT: Readonly<Record<string, string>> = {
  reconnect_needed: '這個 Google 帳號需要重新連結。請回到「憑證」，按它的「重新連結」。',
  not_owner: '只有這個帳號的擁有者能選擇檔案。',
  drive_not_granted: '這個帳號沒有授權雲端硬碟。請回到「憑證」，按它的「重新連結」，並勾選雲端硬碟。',
};

/**
 * The site's state is an open set of strings, so one without an entry gets a general sentence.
 * `open` has no entry either, so callers must handle it before asking for a reason.
 */
export const drivePickerWhyNot = (state: string): string =>
  ownValue(DRIVE_PICKER_WHY_NOT, state) ?? '現在不能選擇這個帳號的檔案。';
