/*
 * Runs the two searches and returns the bare list from each answer, so `has_more` never reaches
 * the caller. Only the row search trims its text here.
 */
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { pickEndpoints, type LinkableRow, type TablePerson } from './pick-endpoints';

export interface LinkableRowsQuery {
  search: string;
  /** Null for a new row. */
  row: string | null;
}

export async function searchLinkableRows(
  http: HttpClient,
  fieldId: number,
  { search, row }: LinkableRowsQuery,
): Promise<LinkableRow[]> {
  const words = search.trim();
  // Spreading an empty text or `false` adds no key, so a blank search sends no `search` and a new
  // row sends no `row`.
  const query = { ...(words && { search: words }), ...(row !== null && { row }) };
  return (await call(http, pickEndpoints.linkableRows, { params: { id: fieldId }, query })).rows;
}

export async function searchTablePeople(
  http: HttpClient,
  tableId: string,
  words: string,
): Promise<TablePerson[]> {
  return (await call(http, pickEndpoints.tablePeople, { params: { id: tableId }, query: { q: words } })).data;
}

export const personSearchText = (typed: string): string => typed.trim();

const MOST_ROW_SEARCH_CHARACTERS = 100;

/**
 * Trimming comes first, so leading spaces do not use up the limit.
 */
export const rowSearchText = (typed: string): string => typed.trim().slice(0, MOST_ROW_SEARCH_CHARACTERS);

export const linkableRowIsDisabled = ({ disabled }: LinkableRow): boolean => disabled;
