/*
 * Drives the store without React and checks what happens to typed text when a save succeeds,
 * overlaps with more typing or is refused. Each test opens its own store that starts with '門市'.
 */
import { HttpError } from '@velmora/core/http/http-client';
import { expect, test } from 'vitest';
import { createInlineFormStore } from './inline-form-store';

/**
 * Hands out `getState` and not a state, because each `set` makes a new state object and an old one
 * would go stale.
 */
const open = () => createInlineFormStore({ formOf: (name: string) => ({ name }), first: '門市' }).getState;

test('a later read does not change typed text, and after a save the stored text is shown', async () => {
  const now = open();
  now().edit({ name: ' 營運 ' });
  now().fill('別的');
  expect(await now().save(async ({ name }) => name.trim())).toBe(true);
  expect(now()).toMatchObject({ form: { name: '營運' }, saved: true, saving: false });
});

test('text typed during a save is kept, and a second save has to wait', async () => {
  const now = open();
  let respond = (_name: string) => {};
  now().edit({ name: '營運' });
  // `save` calls `send` before its first await, so `respond` is already the real resolver here.
  const saving = now().save(() => new Promise((resolve) => (respond = resolve)));
  now().edit({ name: '門市' });
  expect(await now().save(async () => '')).toBe(false);
  respond('營運');
  await saving;
  expect(now()).toMatchObject({ form: { name: '門市' }, unsaved: true, saved: false, saving: false });
});

test('text that is being saved is not unsaved; after a refusal it is again, and the reason is shown', async () => {
  const now = open();
  now().edit({ name: '總店' });
  const refusal = new HttpError(422, '', { errors: { name: ['名稱重複。'] } });
  const saving = now().save(() => Promise.reject(refusal));
  // The sent form counts as clean during the request. The refusal brings '門市' back as the clean
  // value, so '總店' differs again.
  expect(now().unsaved).toBe(false);
  await saving;
  expect(now()).toMatchObject({ form: { name: '總店' }, unsaved: true, error: '名稱重複。', saved: false });
});
