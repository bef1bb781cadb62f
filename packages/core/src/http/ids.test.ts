/*
 * Gathers the endpoints that the modules export and walks through the schema of each answer,
 * looking for ids that accept a text but lose a number. Each find is reported with its method,
 * path and position, so a failure names the field to change.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import type { Endpoint } from './endpoint';

const MODULES = import.meta.glob<object>(['../**/*-{endpoint,endpoints,requests,shape,shapes}.ts', '!./*'], {
  eager: true,
});

interface Schema {
  entries?: Record<string, Schema>;
  item?: Schema;
  value?: Schema;
  wrapped?: Schema;
  options?: Schema[];
}

/** The positions of all ids that are read as a text, but lost if the site sends a number. */
function strictIds(schema: Schema, place = ''): string[] {
  const { entries = {}, item, value, wrapped, options = [] } = schema;
  const row = v.getMetadata(schema as unknown as v.GenericSchema)['row'] as Schema | undefined;
  // Options may also be plain values, such as the texts of a picklist, and those have no schema to
  // walk through.
  const inner = [item, row, value, wrapped, ...options].filter((each) => typeof each === 'object');
  return [
    ...inner.flatMap((each) => strictIds(each, place)),
    ...Object.entries(entries).flatMap(([key, entry]) => {
      // Success is not enough: a schema that falls back to an empty text accepts 7, but its output
      // no longer reads "7", so the id counts as lost.
      const reads = (sent: unknown) => {
        const { success, output } = v.safeParse(entry as unknown as v.GenericSchema, sent);
        return success && String(output) === String(sent);
      };
      // The program itself makes the ids of the layers of a design.
      const isOfSite = /^id$|_id$|Id$/.test(key) && !place.endsWith('.layers');
      return isOfSite && reads('a') && !reads(7) ? `${place}.${key}` : strictIds(entry, `${place}.${key}`);
    }),
  ];
}

const isEndpoint = (value: unknown): value is Endpoint =>
  typeof value === 'object' && value !== null && 'method' in value && 'answer' in value;

test('every id in a response may be a number', () => {
  const groups = Object.values(MODULES).flatMap((module) => Object.values(module) as unknown[]);
  const endpoints = [...groups, ...groups.flatMap((group) => Object.values(group ?? {}))].filter(isEndpoint);
  // Without this, a pattern that matches no modules would leave nothing to check and the test
  // would pass.
  expect(endpoints.length).toBeGreaterThan(200);
  const strict = endpoints.flatMap(({ method, path, answer }) =>
    typeof answer === 'string' ? [] : strictIds(answer as Schema).map((id) => `${method} ${path}: ${id}`),
  );
  expect(new Set(strict)).toEqual(new Set());
});
