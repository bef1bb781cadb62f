/*
 * Holds the scripts of the group chats and the one-on-ones, which `plantChat` turns into rows. The
 * groups come from a function, because a picture or table must be stored in a site before its
 * attachment can have an id and a URL. The one-on-ones have no files and can be a plain constant.
 * In each script the lines run from oldest to newest, and a new line has to keep to that, because
 * unread counts are taken from the end.
 */
import type { Site } from '../../../kit/site';
import type { ChatScript } from './chat-script';
import { DRAWINGS, seedPicture, seedTable } from './seed-files';
import { SEEDED_CHATS as CHATS } from './seeded-chats';
import { SEEDED_PROJECTS } from '../../people/seeded-projects';

/**
 * The first of `people` becomes creator and admin, so reordering them changes who runs the group.
 * Of the nine lines in `atrium` the last two, from 48 and 12 minutes ago, are unread for `lin`. A
 * workflow can speak only if it is listed in `workflows`; otherwise its line would be taken for a
 * customer's. A mention needs "@" followed by the participant's exact name. The amounts of the
 * quotes stand both in the message's table and in the CSV file, so change them together.
 */
export const groupChats = (site: Site): ChatScript[] => [
  {
    row: { id: CHATS.atrium, title: '中庭改造', is_group: 1, project_id: SEEDED_PROJECTS.atrium },
    people: ['lin', 'chen', 'huang', 'chang'],
    workflows: ['weekly-report'],
    starredBy: ['lin'],
    unread: { lin: 2 },
    lines: [
      [
        [4, '09:32'],
        'lin',
        '早安，中庭的案子正式開工了，之後進度都在這裡同步。',
        { reactions: { celebration: ['chen', 'huang', 'chang'] } },
      ],
      [
        [4, '10:15'],
        'huang',
        '平面圖第二版。樟樹保留，木平台往南移了 60 公分。',
        {
          pics: [seedPicture(site, '平面圖-第二版.svg', DRAWINGS.floorPlan)],
          reactions: { thumb_up: ['lin', 'chen'] },
          thread: [
            [[4, '10:28'], 'chang', '南側有排水溝，平台要留檢修口。'],
            [[4, '10:41'], 'huang', '好，留兩個，各 45 × 45。'],
            [
              [4, '11:05'],
              'lin',
              '就照這樣，我下午拿給管委會看。',
              { reactions: { check_circle: ['huang'] } },
            ],
          ],
        },
      ],
      [
        [3, '14:20'],
        'chen',
        '三家木作的報價都回來了：\n\n| 廠商 | 材料 | 金額 |\n| --- | --- | ---: |\n| 森合 | 南方松 | 186,000 |\n| 大山 | 鐵木 | 242,000 |\n| 原木屋 | 塑木 | 205,000 |',
        {
          files: [
            seedTable(site, '木作報價比較.csv', [
              '廠商,材料,金額',
              '森合,南方松,186000',
              '大山,鐵木,242000',
              '原木屋,塑木,205000',
            ]),
          ],
        },
      ],
      [[3, '14:46'], 'lin', '@陳柏翰 大山的保固是幾年？中庭整天曬得到太陽，我比較在意**耐用**。'],
      [[3, '15:02'], 'chen', '五年，另外兩家都是兩年。', { reactions: { visibility: ['lin'] } }],
      [
        [1, '09:00'],
        'weekly-report',
        '**本週進度**\n\n- 舊地磚拆除：完成\n- 排水溝清理：完成\n- 木平台骨架：進行中',
      ],
      [
        [1, '16:40'],
        'chang',
        '今天的現場，長椅先擺上去試位置。',
        {
          pics: [seedPicture(site, '現場.svg', DRAWINGS.courtyard)],
          reactions: { favorite: ['lin', 'huang'], local_fire_department: ['chen'] },
          thread: [[[1, '17:10'], 'huang', '再往樹那邊靠一點，下午才有樹蔭。']],
        },
      ],
      [48, 'huang', '植栽週五早上八點進場，要先跟管理室借電梯。'],
      [12, 'chen', '@林怡君 木作的報價單已經放進專案文件，請看一下第三頁。'],
    ],
  },
  {
    row: { id: CHATS.harbour, title: '港邊書店', is_group: 1, project_id: SEEDED_PROJECTS.harbour },
    people: ['wu', 'lin', 'huang'],
    lines: [
      [
        [5, '11:10'],
        'wu',
        '下個月的讀書會想辦在週六晚上，大家覺得呢？',
        {
          reactions: { plus_one: ['lin', 'huang'] },
          thread: [
            [[5, '11:24'], 'lin', '可以，七點開始的話我來得及。'],
            [[5, '13:02'], 'wu', '那就七點，名額先開 20 位。'],
          ],
        },
      ],
      [
        [2, '15:30'],
        'wu',
        '',
        {
          pics: [
            seedPicture(site, '新書櫃.svg', DRAWINGS.bookshelf),
            seedPicture(site, '窗外.svg', DRAWINGS.sunset),
          ],
        },
      ],
      [[2, '15:31'], 'wu', '新書櫃到了！靠窗那一面傍晚很漂亮。', { reactions: { auto_awesome: ['huang'] } }],
      [
        [1, '10:05'],
        'lin',
        '這是這批的進貨單，麻煩對一下數量。',
        { files: [seedTable(site, '進貨單.csv', ['書名,數量', '海邊的散步,12', '小鎮食記,8'])] },
      ],
      [[1, '10:52'], 'wu', '對過了，都沒問題。', { reactions: { volunteer_activism: ['lin'] } }],
    ],
  },
];

/**
 * These rows give only an id, so `plantChat` fills in the type `internal` and `is_group` 0, and no
 * title is set. In `withChen` one of four lines is unread for `lin`: `last_read_at` is the time of
 * the third, and the one from 25 minutes ago comes after it. `lin` is not among the people of
 * `chenAndWu`, so that chat stays out of her streams.
 */
export const ONE_ON_ONE_CHATS: ChatScript[] = [
  {
    row: { id: CHATS.withChen },
    people: ['lin', 'chen'],
    unread: { lin: 1 },
    lines: [
      [[2, '09:12'], 'chen', '早，週四和管委會的會議妳會到嗎？'],
      [[2, '09:20'], 'lin', '會，我帶材料樣品過去。', { reactions: { thumb_up: ['chen'] } }],
      [[1, '17:45'], 'lin', '會議記錄我整理好了，你有空再補上預算那一段。'],
      [25, 'chen', '補好了。中午要不要一起吃飯，順便對一下付款時程？'],
    ],
  },
  {
    row: { id: CHATS.withWu },
    people: ['wu', 'lin'],
    lines: [
      [[3, '13:05'], 'wu', '招牌的字想用手寫的，妳有認識的師傅嗎？'],
      [[3, '13:18'], 'lin', '有一位在鹽埕，我問問他下週有沒有空。'],
      [[1, '11:30'], 'lin', '他週三下午可以過去量尺寸。', { reactions: { favorite: ['wu'] } }],
    ],
  },
  {
    row: { id: CHATS.withHuang },
    people: ['huang', 'lin'],
    lines: [
      [[6, '16:02'], 'huang', '下週一我請假一天，圖會先交。'],
      [[6, '16:10'], 'lin', '沒問題，好好休息。'],
    ],
  },
  {
    row: { id: CHATS.withChang },
    people: ['chang', 'lin'],
    archivedBy: ['lin'],
    lines: [[[12, '08:40'], 'chang', '工地的鑰匙放在管理室了。']],
  },
  {
    row: { id: CHATS.chenAndWu },
    people: ['chen', 'wu'],
    lines: [[[2, '12:15'], 'chen', '怡君生日那天，蛋糕我來訂。']],
  },
];
