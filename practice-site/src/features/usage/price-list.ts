/*
 * Builds the price groups from POINT_PRICES and MODELS, once, when the module loads. A price
 * changed there reaches this table without an edit here.
 */
import type { PriceGroup, PriceRow } from '@velmora/core/settings/usage/usage-requests';
import { POINT_PRICES } from '../../shared/points/point-prices';
import { MODELS } from '../ai-agent/agent-directory/models';

/**
 * What is left after taking out these four is CALLS, the prices that callRow can look up by key. A
 * new entry in POINT_PRICES becomes such a key but gets no row by itself.
 */
const { longPrompt, picture, reply, replyCharacter, ...CALLS } = POINT_PRICES;

const replyParts = (points: number) => [
  { label: '每次回覆', points },
  { label: '每千字', points: replyCharacter * 1000 },
];

/**
 * The argument more is spread last, so it replaces the empty defaults.
 */
const priceRow = (key: string, label: string, unit: string, more: Partial<PriceRow>): PriceRow => ({
  key,
  label,
  unit,
  parts: [],
  higher: null,
  per_picture: [],
  note: null,
  ...more,
});

/**
 * Multiplying by count turns a price per piece into the one shown: spokenCharacter times 1000
 * gives the points for a thousand characters.
 */
const callRow = (key: keyof typeof CALLS, label: string, unit: string, count = 1) =>
  priceRow(key, label, unit, { parts: [{ label: unit, points: CALLS[key] * count }] });

export const PRICE_LIST: PriceGroup[] = [
  {
    key: 'models',
    label: 'AI 模型',
    rows: MODELS.map(({ value, label }) =>
      priceRow(value, label, '每次回覆和回答的字數', {
        parts: replyParts(reply),
        higher: { line: longPrompt.line, parts: replyParts(longPrompt.reply) },
      }),
    ),
    note: '這個練習網站把一個字算成一個 token。',
  },
  {
    key: 'pictures',
    label: '圖片與影片',
    rows: [
      priceRow('picture', '練習・繪圖', '每張圖片', {
        per_picture: Object.entries(picture).map(([quality, points]) => ({ quality, points })),
      }),
      callRow('clipSecond', '練習・影片', '每秒'),
    ],
    note: null,
  },
  {
    key: 'calls',
    label: '工具與語音',
    rows: [
      callRow('webSearch', '網路搜尋', '每次'),
      callRow('priceLookup', '查詢價目', '每次'),
      callRow('spokenCharacter', '朗讀', '每千字', 1000),
      callRow('recording', '語音輸入', '每段錄音'),
    ],
    note: null,
  },
];
