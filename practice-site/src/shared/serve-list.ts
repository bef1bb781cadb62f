import { FILTER_KINDS, type listAnswerShape } from '@velmora/core/list-table/list-answer';
import { listOrderOf } from '@velmora/core/list-table/list-query';
import { type ListAddress, listEndpoint } from '@velmora/core/list-table/list-requests';
import type * as v from 'valibot';
import { type Route, serve, type SiteRequest } from '../kit/serve';
import type { Site } from '../kit/site';
import type { PersonRow } from './people';

type Page = Extract<v.InferInput<typeof listAnswerShape>, { outcome: 'page' }>;
export type ListPlanReply = Page['table'];
export type ListRowReply = Page['data'][number];

export interface SiteList {
  /**
   * The table's columns, filters and default order. A function if they differ by person, as with a filter by their
   * projects.
   */
  plan: ListPlanReply | ((person: PersonRow, site: Site) => ListPlanReply);
  /** Every row that the person may see. A filter compares the row's value of the same key. */
  rows(person: PersonRow, site: Site, request: Pick<SiteRequest, 'headers'>): ListRowReply[];
  /** Figures about every row that the filters select, on whichever page. */
  summary?(rows: ListRowReply[]): Page['summary'];
}

/** The buttons that most lists have. */
export const EDIT_ACTION = { key: 'edit', label: '編輯', tone: 'plain', icon: 'pencil' } as const;
export const DELETE_ACTION = { key: 'delete', label: '刪除', tone: 'danger', icon: 'trash' } as const;

/** The request that a button in a row sends after the person has answered the question with yes. */
export const confirmedCall = (
  { key, label }: { key: string; label: string },
  url: string,
  question: string,
  detail: string,
  method = 'DELETE',
) => ({ key, method, url, confirm: { question, detail, button: label } });

const PER_PAGE = 20;

/** Serves a List Table: its search over the text columns, its filters, its order and its pages. */
export function serveList(address: ListAddress, { plan: given, rows, summary }: SiteList): Route {
  return serve(listEndpoint(address), ({ person, query, headers }, site) => {
    const plan = typeof given === 'function' ? given(person, site) : given;
    const { search = '', filter = {}, page = 1 } = query;
    const sort = query.sort ?? plan.default_order ?? null;
    const order = listOrderOf(sort);

    const errors: Record<string, string[]> = {};
    if (order && !plan.columns.some(({ key, sortable }) => sortable && key === order.key)) {
      errors.sort = ['不能用這個欄位排序。'];
    }
    if (!Number.isInteger(page) || page < 1) errors.page = ['沒有這一頁。'];
    for (const [key, value] of Object.entries(filter)) {
      if (!isOffered(plan, key, value)) errors[`filter.${key}`] = ['沒有這個篩選條件。'];
    }
    if (Object.keys(errors).length > 0) return { outcome: 'refusal' as const, table: plan, errors };

    const listed = rows(person, site, { headers }).filter(
      (row) =>
        holdsWords(plan, row, search) &&
        Object.entries(filter).every(([key, value]) => passes(row[key], value)),
    );
    if (order)
      listed.sort((one, other) => compare(one[order.key], other[order.key]) * (order.descending ? -1 : 1));

    const total = listed.length;
    return {
      outcome: 'page' as const,
      table: plan,
      data: listed.slice((page - 1) * PER_PAGE, page * PER_PAGE),
      meta: {
        total,
        per_page: PER_PAGE,
        current_page: page,
        last_page: Math.max(1, Math.ceil(total / PER_PAGE)),
      },
      state: { sort },
      summary: summary?.(listed),
    };
  });
}

type Asked = string | { from?: string; to?: string };

function isOffered(plan: ListPlanReply, key: string, asked: Asked): boolean {
  const filter = plan.filters?.find((each) => each.key === key);
  if (typeof asked !== 'string') return filter?.type === FILTER_KINDS.days;
  return filter?.options?.some(({ value }) => String(value) === asked) ?? false;
}

function holdsWords(plan: ListPlanReply, row: ListRowReply, words: string): boolean {
  const texts = plan.columns
    .filter(({ type }) => (type ?? 'text') === 'text')
    .map(({ key }) => textOf(row[key]));
  return texts.join('\n').toLowerCase().includes(words.toLowerCase());
}

function passes(value: unknown, asked: Asked): boolean {
  if (typeof asked === 'string') return textOf(value) === asked;
  const day = new Date(textOf(value)).toLocaleDateString('sv', { timeZone: 'Asia/Taipei' });
  return day >= (asked.from ?? day) && day <= (asked.to ?? day);
}

const compare = (one: unknown, other: unknown) =>
  textOf(one).localeCompare(textOf(other), 'zh-TW', { numeric: true });

const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';
