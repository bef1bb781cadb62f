/*
 * Builds the scripts of three customer chats, one for each platform, and stores the matching
 * platform profiles on the way. The profiles must be stored first, because `rowOf` reads each
 * chat's title from them. Lines from "customer" have no participant behind them, so `plantChat`
 * takes their sender type from the row's `external_platform`.
 */
import type { Site } from '../../../kit/site';
import type { ChatScript } from './chat-script';
import { DRAWINGS, seedPicture, storeDrawing } from './seed-files';
import { SEEDED_CHATS as CHATS } from './seeded-chats';
import { SEEDED_PROJECTS } from '../../people/seeded-projects';

const SENT = { metadata: { external_send_status: 'sent' } };
/**
 * Used twice for Instagram, in the stored profile and in the conversation's metadata, so that both
 * give the same error.
 */
const WITHHELD = { reason: 'access_denied', message: 'User profile access is not granted.' };

/** Returns the chats, and stores what each platform says about its customer. */
export function customerChats(site: Site): ChatScript[] {
  const { platformProfiles } = site.tables;
  // Stored once and used in two forms: the profile keeps the file's id, the LINE chat's metadata
  // its URL.
  const picture = storeDrawing(site, '頭像.svg', DRAWINGS.sunset);
  platformProfiles.put({ id: CHATS.line, name: '許小芸', pictureFileId: picture.id, error: null });
  platformProfiles.put({ id: CHATS.facebook, name: 'Kevin Tsai', pictureFileId: null, error: null });
  platformProfiles.put({ id: CHATS.instagram, name: null, pictureFileId: null, error: WITHHELD });

  // The title is null for Instagram, whose profile has no name. `metadata` is stored as JSON text.
  const rowOf = (
    platform: 'line' | 'facebook' | 'instagram',
    projectId: string | null,
    metadata: object,
  ) => ({
    id: CHATS[platform],
    type: 'external',
    title: platformProfiles.get(CHATS[platform])!.name,
    external_platform: platform,
    external_channel_id: `${platform}-channel`,
    project_id: projectId,
    metadata: JSON.stringify(metadata),
  });

  // `external_queued_at` is the site's clock in milliseconds times 1000, so in microseconds:
  // 1,700,000,000,000 becomes 1,700,000,000,000,000. Both Facebook lines are unread for both
  // people, which puts their `last_read_at` back to the time the conversation was made.
  return [
    {
      row: rowOf('line', SEEDED_PROJECTS.harbour, {
        external_channel_name: '港邊書店官方帳號',
        external_user: { name: '許小芸', avatar_url: site.files.urlOf(picture.id) },
        external_managers: ['lin'],
      }),
      people: ['lin', 'wu'],
      lines: [
        [[1, '14:03'], 'customer', '你好，請問《海邊的散步》還有貨嗎？'],
        [[1, '14:11'], 'wu', '您好，明天會到一批，要幫您留一本嗎？', SENT],
        [6, 'customer', '', { type: 'image', pics: [seedPicture(site, '照片.svg', DRAWINGS.bookshelf)] }],
        [5, 'customer', '要，謝謝！上排綠色那本也想一起帶。'],
        // This reply is still in LINE's queue, so that its countdown shows for the site's first minute.
        [
          0,
          'lin',
          '兩本都幫您留在櫃台了，今天營業到晚上九點。',
          { metadata: { external_send_status: 'queued', external_queued_at: site.now() * 1000 } },
        ],
      ],
    },
    {
      row: rowOf('facebook', SEEDED_PROJECTS.harbour, {
        external_channel_name: '港邊書店粉絲專頁',
        external_user: { name: 'Kevin Tsai' },
      }),
      people: ['lin', 'wu'],
      unread: { lin: 2, wu: 2 },
      lines: [
        [95, 'customer', '請問讀書會還有名額嗎？'],
        [94, 'customer', '我們有三個人想參加。'],
      ],
    },
    {
      row: rowOf('instagram', null, {
        external_channel_name: 'yijun.studio',
        external_profile_error: WITHHELD,
      }),
      people: ['lin'],
      lines: [
        [[4, '12:20'], 'customer', '看到你們做的中庭好喜歡，也接住家陽台嗎？'],
        [[4, '13:00'], 'lin', '謝謝！有接的，方便給我陽台的尺寸和照片嗎？', SENT],
        [
          [2, '10:30'],
          'lin',
          '想跟您確認一下，還需要估價嗎？',
          { metadata: { external_send_status: 'failed' } },
        ],
      ],
    },
  ];
}
