/*
 * Answers how much of their allowance a person has used, what things cost, and what they were
 * charged for, as two lists: AI rounds and research lookups. Both lists read the same charges
 * through chargesOf, split by usage, and their summaries are computed from the finished rows. That
 * makes the row keys a contract: the columns, the filters and the summary helpers name them as
 * plain strings.
 */
import {
  AI_SPEND_LIST_ADDRESS,
  RESEARCH_LOOKUP_LIST_ADDRESS,
  usageEndpoints,
} from '@velmora/core/settings/usage/usage-requests';
import { defineFeature, type SiteTables } from '../../kit/feature';
import { serve } from '../../kit/serve';
import { CHARGE_STATUS_LABELS, type PointChargeRow } from '../../shared/points/point-charges';
import { type ListPlanReply, type ListRowReply, serveList } from '../../shared/serve-list';
import { MODELS } from '../ai-agent/agent-directory/models';
import { allowanceOf } from './allowance';
import { PRICE_LIST } from './price-list';

/**
 * Rows from chargesOf hold labels rather than stored keys, so the label serves as the value too.
 * This has to stand above filters, which calls it while the module loads.
 */
const choices = (labels: string[]) => labels.map((label) => ({ value: label, label }));

const TIME = { key: 'opened_at', label: '時間', type: 'datetime', sortable: true };
const KIND = { key: 'kind', label: '種類', type: 'text' };
const CHARGE = { key: 'charge', label: '點數', type: 'points', sortable: true };
const STATUS = { key: 'status', label: '狀態', type: 'text' };
const filters: ListPlanReply['filters'] = [
  { key: 'opened_at', label: '時間', type: 'date_range' },
  { key: 'status', label: '狀態', type: 'select', options: choices(Object.values(CHARGE_STATUS_LABELS)) },
];

export default defineFeature({
  routes: [
    serve(usageEndpoints.allowance, ({ person }, site) => allowanceOf(site, person)),
    serve(usageEndpoints.prices, () => ({ prices: PRICE_LIST })),

    serveList(AI_SPEND_LIST_ADDRESS, {
      plan: {
        columns: [
          TIME,
          KIND,
          { key: 'model', label: '模型', type: 'text' },
          { key: 'prompt_tokens', label: '提問字數', type: 'number', sortable: true },
          { key: 'completion_tokens', label: '回答字數', type: 'number', sortable: true },
          CHARGE,
          STATUS,
        ],
        filters: [
          ...filters,
          {
            key: 'model',
            label: '模型',
            type: 'select',
            options: choices(MODELS.map(({ label }) => label)),
          },
        ],
        empty_text: '還沒有用過 AI。',
        default_order: '-opened_at',
      },
      rows: ({ id }, { tables }) => chargesOf(tables, id, 'ai'),
      // The gaps tell how many rounds have a null token count, which the sums beside them take as
      // 0.
      summary: (rows) => ({
        rounds: rows.length,
        prompt_tokens: sumOf(rows, 'prompt_tokens'),
        prompt_gap: gapsOf(rows, 'prompt_tokens'),
        completion_tokens: sumOf(rows, 'completion_tokens'),
        completion_gap: gapsOf(rows, 'completion_tokens'),
        point_charge: sumOf(rows, 'charge'),
        point_open: openIn(rows),
      }),
    }),

    serveList(RESEARCH_LOOKUP_LIST_ADDRESS, {
      plan: {
        columns: [TIME, KIND, CHARGE, STATUS],
        filters,
        empty_text: '還沒有查詢過。',
        default_order: '-opened_at',
      },
      rows: ({ id }, { tables }) => chargesOf(tables, id, 'api'),
      summary: (rows) => ({
        lookups: rows.length,
        point_charge: sumOf(rows, 'charge'),
        open: openIn(rows),
      }),
    }),
  ],
});

/**
 * Turns the person's charges of one usage into list rows. A model that MODELS does not know is
 * shown under its stored value, and the model filter then has no option for it.
 */
const chargesOf = (
  { pointCharges }: SiteTables,
  personId: string,
  usage: PointChargeRow['usage'],
): ListRowReply[] =>
  pointCharges.where({ personId, usage }).map((row) => ({
    id: row.id,
    opened_at: row.openedAt,
    kind: row.kindLabel,
    model: MODELS.find(({ value }) => value === row.model)?.label ?? row.model,
    prompt_tokens: row.promptTokens,
    completion_tokens: row.completionTokens,
    charge: row.charge,
    status: CHARGE_STATUS_LABELS[row.status],
  }));

/**
 * Null and text that is not a number count as 0: charges of 5, null and 7 give 12, while gapsOf
 * gives 1 for the same rows.
 */
const sumOf = (rows: ListRowReply[], key: string) =>
  rows.reduce((sum, row) => sum + (Number(row[key]) || 0), 0);
const gapsOf = (rows: ListRowReply[], key: string) => rows.filter((row) => row[key] === null).length;
/**
 * Compares labels, since the rows no longer hold the status key. Two statuses with the same label
 * would be counted together.
 */
const openIn = (rows: ListRowReply[]) =>
  rows.filter(({ status }) => status === CHARGE_STATUS_LABELS.open).length;
