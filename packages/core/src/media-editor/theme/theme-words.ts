/*
 * Holds the texts for the list of themes, their settings, the gallery and the dialog for choosing
 * a theme. They are plain constants, except for the delete question, which is built from a name,
 * and the save texts, which are looked up by state.
 */
import { noneWords } from '../../async/read';
import type { ThemeSaveState } from './style-theme';

export const THEMES_TITLE = '我的主題';
export const ADD_THEME_LABEL = '新增';
export const THEMES_LOADING = '正在載入主題…';
export const THEMES_FAILED = '主題沒有載入。';
export const THEMES_RELOAD = '再試一次';
export const NO_THEMES = noneWords('還沒有主題');
export const NO_THEME_PICKED_HINT = '選一個主題，或按「新增」建立一個';

export const DELETE_THEME_LABEL = '刪除主題';
export const DELETE_THEME_CONFIRM = '刪除';
export const DELETE_THEME_CANCEL = '取消';
/**
 * Inserts the name unchanged. A blank name is replaced by `themeLabel`, not here.
 */
export const themeDeleteQuestion = (name: string) => `確定要刪除「${name}」嗎？刪除後無法復原。`;

export const THEME_SETTINGS_TITLE = '主題設定';
export const THEME_NAME_LABEL = '名稱';
export const THEME_NAME_PLACEHOLDER = '主題名稱';
export const THEME_MODEL_LABEL = '模型';
export const THEME_PROMPT_LABEL = '風格提示詞';
export const THEME_PROMPT_PLACEHOLDER = '描述這個主題的風格，例如：色塊平塗、暖色調、留白多';
/** Marks a picture that is not saved with its theme yet. */
export const TEMPORARY_PICTURE_BADGE = '暫存';
/**
 * The `Record` type demands a text for each save state, so a new state does not compile until it
 * has one here. `themeSaveState` returns null for an idle theme without changes, which therefore
 * has no entry.
 */
export const THEME_SAVE_WORDS: Record<ThemeSaveState, string> = {
  syncing: '同步中…',
  synced: '已同步',
  error: '沒有存起來，下次更改時會再試',
  unsure: '沒有收到回應，下次更改時會再試',
  unsaved: '尚未儲存',
};

export const GALLERY_SUBTITLE = '大家都能使用，也能複製成自己的主題';
export const NO_GALLERY_THEMES = noneWords('目前沒有主題');
/** Shown if there is no cover picture. */
export const NO_COVER = '無封面';
export const USE_IN_WORKSPACE_LABEL = '到工作台使用';
export const COPY_THEME_LABEL = '複製主題';

export const THEME_SELECT_TITLE = '選擇主題';
export const THEME_SELECT_HINT = '新的智能工作台會套用主題的風格、模型和比例，之後也能更換。';
export const THEME_SELECT_CANCEL = '取消';
export const THEME_SELECT_CONFIRM = '建立';
