/**
 * Holds the Traditional Chinese wording of a 智能工作台 card, from its title, buttons and prompt field
 * to its still empty results.
 */
export const ADD_CARD_LABEL = '新增智能工作台';
export const REMOVE_CARD_LABEL = '移除智能工作台';
export const WORKSPACE_CARD_TITLE = '智能工作台';
export const CARD_THEME_LABEL = '主題';
export const CARD_PROMPT_LABEL = '提示詞';
export const CARD_PROMPT_PLACEHOLDER = '想做一張什麼樣的圖片？例如：秋日午後的窗邊，一壺茶和幾顆柿子';
export const ASSIST_PROMPT_LABEL = '協助建立提示詞';
export const GENERATE_IMAGES_LABEL = '生成圖片';

export const RESULTS_TITLE = '結果';
export const RESULTS_WAITING = '做好的圖片會出現在這裡';
