/**
 * Holds the fixed set of icons that people can react with, grouped into categories, and searches
 * it by text. `REACTION_CATEGORIES` is the source: `REACTION_ICONS` flattens it once when the
 * module loads, and `reactionsMatching` filters that flat list, so an icon added to a category is
 * searchable without further work. A caller can ask `isSearchingReactions` to tell a blank query
 * from one without matches, since both give an empty list. A `name` must stay as it is once used,
 * because stored reactions refer to it.
 */
export interface ReactionIcon {
  /** The name of the icon in the Material Icons font. Reactions are stored by this name. */
  name: string;
  label: string;
  /**
   * More words that find the icon, such as "like" and "同意" for `thumb_up`. They can be changed
   * freely, since a stored reaction holds only the name.
   */
  keywords: string[];
}

/**
 * List an icon in one category only. The flat list is joined without removing duplicates, so an
 * icon in two categories would be found twice.
 */
export interface ReactionCategory {
  id: string;
  label: string;
  /**
   * The name of an icon, not a `ReactionIcon`. It need not be one of `icons`: the symbols use
   * `category`, which no list contains, so a search never returns it.
   */
  icon: string;
  icons: ReactionIcon[];
}

/**
 * Everything after the label becomes a keyword, which keeps each entry of the catalog on one line.
 */
const icon = (name: string, label: string, ...keywords: string[]): ReactionIcon => ({
  name,
  label,
  keywords,
});

/**
 * The order here is also the order of search results. Names may only have lowercase letters,
 * digits and underscores, because `reactionGlyph` replaces any other text with `emoji_emotions`.
 * The icons that it gives for emoji are all in the first category.
 */
export const REACTION_CATEGORIES: readonly ReactionCategory[] = [
  {
    id: 'common',
    label: '常用',
    icon: 'thumb_up',
    icons: [
      icon('thumb_up', '讚', 'like', 'good', '好', '同意'),
      icon('favorite', '愛心', 'love', 'heart', '喜歡'),
      icon('check_circle', '完成', 'done', 'ok', '好了', '確認'),
      icon('celebration', '慶祝', 'party', '恭喜'),
      icon('visibility', '看過了', 'seen', 'eyes', '收到', '查看'),
      icon('sentiment_very_satisfied', '大笑', 'laugh', 'haha', '開心'),
      icon('volunteer_activism', '感謝', 'thanks', '謝謝'),
      icon('local_fire_department', '太棒了', 'fire', 'hot', '火', '厲害'),
      icon('star', '星星', 'favorite', '收藏'),
      icon('lightbulb', '好點子', 'idea', '想法', '燈泡'),
      icon('help', '疑問', 'question', '問題', '不懂'),
      icon('priority_high', '重要', 'important', '注意', '驚嘆號'),
      icon('plus_one', '加一', '+1', '附議', '我也是'),
      icon('thumb_down', '不讚', 'dislike', '反對'),
    ],
  },
  {
    id: 'faces',
    label: '表情',
    icon: 'sentiment_satisfied',
    icons: [
      icon('sentiment_satisfied', '微笑', 'smile', '滿意'),
      icon('sentiment_satisfied_alt', '開心', 'happy', '高興'),
      icon('emoji_emotions', '笑臉', 'grin', '哈哈'),
      icon('sentiment_neutral', '普通', 'neutral', '還好', '無言'),
      icon('sentiment_dissatisfied', '難過', 'sad', '失望'),
      icon('sentiment_very_dissatisfied', '崩潰', 'upset', '糟糕'),
      icon('mood_bad', '驚訝', 'shocked', '嚇到'),
      icon('sick', '不舒服', 'ill', '生病'),
      icon('face', '臉', 'person', '人'),
      icon('psychology', '思考', 'think', '想想'),
      icon('self_improvement', '冷靜', 'calm', '放鬆'),
      icon('heart_broken', '心碎', 'broken', '傷心'),
    ],
  },
  {
    id: 'gestures',
    label: '手勢',
    icon: 'waving_hand',
    icons: [
      icon('waving_hand', '揮手', 'hello', 'bye', '你好', '再見'),
      icon('front_hand', '舉手', 'hand', '我來'),
      icon('back_hand', '等一下', 'stop', '停'),
      icon('handshake', '握手', 'deal', '合作', '成交'),
      icon('sign_language', '拍手', 'clap', '鼓掌'),
      icon('emoji_people', '打招呼', 'hi', '嗨'),
      icon('fitness_center', '加油', 'strong', '努力'),
      icon('directions_run', '馬上去', 'run', '跑'),
      icon('groups', '團隊', 'team', '大家'),
      icon('thumbs_up_down', '再想想', 'mixed', '猶豫'),
    ],
  },
  {
    id: 'work',
    label: '工作',
    icon: 'work',
    icons: [
      icon('work', '工作', 'job', '公事包'),
      icon('task_alt', '已處理', 'task', '任務'),
      icon('done_all', '全部完成', 'finished', '都好了'),
      icon('hourglass_empty', '處理中', 'wait', '等待'),
      icon('schedule', '稍後', 'later', 'time', '時間'),
      icon('event', '行程', 'calendar', '日曆', '會議'),
      icon('push_pin', '釘選', 'pin', '圖釘'),
      icon('bookmark', '書籤', 'save', '記下'),
      icon('edit', '修改', 'write', '編輯', '筆'),
      icon('description', '文件', 'document', '檔案'),
      icon('campaign', '公告', 'announce', '廣播'),
      icon('rocket_launch', '上線', 'launch', 'ship', '火箭', '發布'),
      icon('trending_up', '成長', 'up', '上升'),
      icon('bug_report', '錯誤', 'bug', '蟲'),
      icon('build', '修理', 'fix', '工具'),
      icon('emoji_events', '獎盃', 'trophy', 'win', '冠軍'),
      icon('paid', '付款', 'money', '錢'),
      icon('local_shipping', '出貨', 'delivery', '貨車'),
    ],
  },
  {
    id: 'life',
    label: '生活',
    icon: 'local_cafe',
    icons: [
      icon('local_cafe', '咖啡', 'coffee', '休息'),
      icon('emoji_food_beverage', '茶', 'tea', '下午茶'),
      icon('restaurant', '吃飯', 'food', '午餐'),
      icon('ramen_dining', '麵', 'noodles', '拉麵'),
      icon('local_pizza', '披薩', 'pizza'),
      icon('cake', '蛋糕', 'birthday', '生日'),
      icon('icecream', '冰淇淋', 'dessert', '甜點'),
      icon('sports_bar', '乾杯', 'beer', 'cheers', '啤酒'),
      icon('card_giftcard', '禮物', 'gift'),
      icon('music_note', '音樂', 'music'),
      icon('flight', '飛機', 'travel', '出差', '旅行'),
      icon('beach_access', '放假', 'vacation', '海灘'),
      icon('home', '家', 'house', '在家'),
      icon('pets', '寵物', 'pet', '腳印'),
      icon('local_florist', '花', 'flower'),
      icon('wb_sunny', '晴天', 'sun', '太陽', '早安'),
      icon('bedtime', '晚安', 'sleep', '月亮'),
    ],
  },
  {
    id: 'symbols',
    label: '符號',
    icon: 'category',
    icons: [
      icon('check', '打勾', 'yes', '對'),
      icon('close', '打叉', 'no', '錯'),
      icon('block', '禁止', 'forbidden', '不行'),
      icon('warning', '警告', 'caution', '小心'),
      icon('info', '資訊', 'note', '說明'),
      icon('flag', '旗子', 'mark', '標記'),
      icon('bolt', '閃電', 'fast', '緊急', '快'),
      icon('auto_awesome', '閃亮', 'sparkles', '漂亮'),
      icon('verified', '通過', 'approved', '核准'),
      icon('lock', '上鎖', 'private', '保密'),
      icon('notifications', '提醒', 'bell', '鈴鐺'),
      icon('arrow_upward', '同上', 'up', '上'),
      icon('arrow_downward', '往下', 'down', '下'),
      icon('looks_one', '一', '1', '選項'),
      icon('looks_two', '二', '2', '選項'),
      icon('looks_3', '三', '3', '選項'),
    ],
  },
];

/**
 * Holds the same objects as the categories, not copies, so a change to one would show in both.
 */
export const REACTION_ICONS: readonly ReactionIcon[] = REACTION_CATEGORIES.flatMap(({ icons }) => icons);

/**
 * Trims just as `reactionsMatching` does, so the two agree: three spaces are not a search here and
 * find nothing there.
 */
export function isSearchingReactions(query: string): boolean {
  return query.trim() !== '';
}

/** The icons whose name, label or keywords contain the text, in any letter case. None if the text is blank. */
export function reactionsMatching(query: string): ReactionIcon[] {
  // Only the ends are trimmed. The rest is searched as one piece, so "thumb up" does not find
  // `thumb_up`, while " Thumb_UP " does.
  const words = query.trim().toLowerCase();
  // Without this a blank query would return the whole catalog, because every string includes the
  // empty string.
  if (!words) return [];
  // One matching text is enough, and an icon is returned once however many match: "up" is in both
  // the name and a keyword of `trending_up`. Parts of words count too, so "up" also finds
  // `groups`.
  return REACTION_ICONS.filter(({ name, label, keywords }) =>
    [name, label, ...keywords].some((text) => text.toLowerCase().includes(words)),
  );
}
