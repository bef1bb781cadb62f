/*
 * Checks which store changes reach a hook, and that a save asks before it deletes values. The hook
 * tests render with `renderHook`, call the store's actions directly and poll the result, because
 * React draws again a moment later. Two of them count draws in plain variables, so a subscription
 * that is too wide fails the test. The last one renders nothing and reads its stores
 * synchronously.
 */
import type { FieldChangeRow } from '@velmora/core/custom-table/field-editor/field-change-rows';
import { customTableShape } from '@velmora/core/custom-table/table/custom-table';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { createStore } from 'zustand/vanilla';
import { createFieldListPart } from '../table-edit/field-list-part';
import { createTableNameStore } from '../table-edit/table-name-store';
import { useValueFromStores } from '../../shared/use-value-from-stores';
import { createFieldListStore } from './field-list-store';
import { useFieldCardFold } from './use-field-card-fold';
import { useBuiltinSwitch, useFieldDraft, useRelationCards } from './use-field-list';

function openList() {
  const store = createFieldListStore();
  const fields = ['甲', '乙'].map((name, at) => ({ id: at + 1, name, type: 'string' }));
  store.getState().load(v.parse(customTableShape, { id: 't', name: '表', fields }));
  const [first = '', second = ''] = store.getState().order;
  return { store, first, second };
}

test('a card opens by itself when a change would delete values, but not again while the warning only changes', async () => {
  const { store, first } = openList();
  const { result } = await renderHook(() => useFieldCardFold(store, first, useFieldDraft(store, first)));
  const { retype } = store.getState();
  const isOpen = () => expect.poll(() => result.current.open);

  // Leaving the saved type `string` brings up the first warning, which opens the card.
  retype(first, 'number');
  await isOpen().toBe(true);
  result.current.setOpen(false);
  await isOpen().toBe(false);
  // The card was closed by hand. This changes the warning to `wipe` without ending it, so the card
  // must stay closed.
  retype(first, 'relation');
  await expect.poll(() => result.current.warning?.level).toBe('wipe');
  expect(result.current.open).toBe(false);
  // Back at the saved type the warning ends, so the next one counts as new and may open the card
  // again.
  retype(first, 'string');
  await expect.poll(() => result.current.warning).toBeNull();
  retype(first, 'number');
  await isOpen().toBe(true);
});

test('typing in one name draws only that card again', async () => {
  const { store, first, second } = openList();
  const draws = { [first]: 0, [second]: 0, title: 0, relations: 0 };
  const drawName = (key: string) =>
    renderHook(() => {
      draws[key]! += 1;
      return useFieldDraft(store, key)?.name;
    });
  const one = await drawName(first);
  await drawName(second);
  const title = await renderHook(() => {
    draws.title += 1;
    return useBuiltinSwitch(store, 'title');
  });
  await renderHook(() => {
    draws.relations += 1;
    return useRelationCards(store);
  });
  // A copy, because the render callbacks keep counting in `draws` itself.
  const before = { ...draws };
  store.getState().rename(first, '丙');
  await expect.poll(() => one.result.current).toBe('丙');
  // The renamed card may draw any number of times, so its count is set to 0 on both sides. The
  // other three must be equal.
  expect({ ...draws, [first]: 0 }).toEqual({ ...before, [first]: 0 });

  store.getState().renameBuiltin('title', '書名');
  await expect.poll(() => title.result.current.canRestore).toBe(true);
  // A blank name counts as no name of its own, so there is nothing left to restore.
  store.getState().renameBuiltin('title', ' ');
  await expect.poll(() => title.result.current.canRestore).toBe(false);
});

test('a value from several stores draws its component again only when it changes', async () => {
  const { store, first } = openList();
  const name = createTableNameStore('表');
  let draws = 0;
  const { result } = await renderHook(() => {
    draws += 1;
    return useValueFromStores(
      [store, name],
      () => !name.getState().name || !store.getState().drafts[first]!.name,
    );
  });
  const drawn = draws;
  // The value stays false after the new table name and turns true with the empty field name, which
  // is the first draw.
  name.getState().setName('新表');
  store.getState().rename(first, '');
  await expect.poll(() => result.current).toBe(true);
  // Now both names are empty, then only this one, so the value stays true until `表` is set. That
  // is the second draw.
  name.getState().setName('');
  store.getState().rename(first, '丁');
  name.getState().setName('表');
  await expect.poll(() => result.current).toBe(false);
  expect(draws).toBe(drawn + 2);
});

test('a save asks before it deletes values', () => {
  const { store, first } = openList();
  const live = createStore(() => null);
  const { losses, step } = createFieldListPart<object>({ fields: store, live, mayEdit: () => true });
  expect([step.asks({}), losses.getState().rows]).toEqual([false, null]);

  store.getState().retype(first, 'number');
  const body = { fields: [] };
  expect(step.asks(body)).toBe(true);
  expect(losses.getState().rows?.map(({ name }: FieldChangeRow) => name)).toEqual(['甲']);
  // Confirming hands back the body that was held and closes the question.
  expect([step.confirm(), losses.getState().rows]).toEqual([body, null]);
});
