/*
 * Reads tables over HTTP, either the list together with the person's projects or a single table by
 * its id.
 */
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import type { CustomTable } from './custom-table';
import { tableEndpoints, type TableListAnswer } from './table-endpoints';

export const readTables = (http: HttpClient): Promise<TableListAnswer> => call(http, tableEndpoints.list);

export const readTable = (http: HttpClient, id: string): Promise<CustomTable> =>
  call(http, tableEndpoints.read, { params: { id } });
