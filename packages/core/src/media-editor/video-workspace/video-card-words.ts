export const ADD_VIDEO_CARD_LABEL = '新增影片工作台';
export const REMOVE_VIDEO_CARD_LABEL = '移除影片工作台';
export const VIDEO_CARD_TITLE = '影片工作台';
export const VIDEO_PROMPT_LABEL = '提示詞';
export const VIDEO_PROMPT_PLACEHOLDER = '想做一部什麼樣的影片？例如：茶從壺嘴緩緩倒進杯裡，熱氣往上升';
export const GENERATE_VIDEO_LABEL = '生成影片';

export const VIDEO_MODE_LABEL = '生成模式';
export const VIDEO_MODEL_LABEL = '模型';
export const VIDEO_RATIO_LABEL = '比例';
/** Shown in the selects until the lists of modes and models are loaded. */
export const VIDEO_OPTIONS_LOADING = '載入中...';

export const FIRST_FRAME_LABEL = '第一幀';
export const PICK_FIRST_FRAME = '點擊選擇影片開始畫面';
const FIRST_FRAME_NAME = '開始畫面';
/** Only the first picture is shown, but all are sent. */
export const firstFrameName = (count: number) =>
  count > 1 ? `${FIRST_FRAME_NAME}，共 ${count} 張` : FIRST_FRAME_NAME;
export const LAST_FRAME_LABEL = '最後一幀';
export const FRAME_PICKED = '已選擇';
export const FRAME_NOT_PICKED = '未選擇';

export const NO_CLIPS_YET = '做好的影片會出現在這裡';
export const THUMBNAIL_LOADING = '影片做好了，正在載入畫面';
export const NO_THUMBNAIL = '影片做好了，沒有預覽畫面';
export const VIEW_CLIP_LABEL = '查看影片';
export const DOWNLOAD_CLIP_LABEL = '下載影片';
