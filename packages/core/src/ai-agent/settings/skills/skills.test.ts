/*
 * Checks the helpers behind the skill form: what a create or a save sends, which drafts and keys
 * are refused before a request, and how a refusal by the site is split between the key and the
 * other fields. One draft, built from a template, is shared by the cases, which copy it and never
 * change it.
 */
import { expect, test } from 'vitest';
import { HttpError } from '../../../http/http-client';
import { changesAccess } from '../lists/list-rows';
import {
  newSkillPayload,
  skillDraftFromTemplate,
  skillDraftOf,
  skillDraftProblem,
  skillSavePayload,
} from './skill-draft';
import { skillKeyError, skillKeyRefusal } from './skill-key';

const draft = skillDraftFromTemplate(skillDraftOf(null), {
  id: 't1',
  key: 'report',
  name: '週報',
  description: '寫週報',
  prompt: ' 內容',
});
const words = { label: '週報', description: '寫週報', prompt: ' 內容' };

test('the key is only sent for a new skill, and a save sends only what was changed', () => {
  const fields = { place: 'private', grants: [] };
  expect(newSkillPayload(draft, 'weekly', fields)).toStrictEqual({
    key: 'weekly',
    shared_template_id: 't1',
    ...words,
    ...fields,
  });
  const owned = { ...draft, mayShare: true };
  // The label is compared after trimming, so spaces around an unchanged label do not count as a
  // change.
  expect(skillSavePayload({ ...owned, label: ' 週報 ' }, owned)).toStrictEqual({});
  expect(skillSavePayload({ ...owned, sharedAsTemplate: true, label: '月報' }, owned)).toStrictEqual({
    label: '月報',
    shared_as_template: true,
  });
  // An empty list of grants does not count as a change of access, while a place or an owner does.
  expect(
    [{ grants: [] }, { place: 'p' }, { owner_id: 'o' }].map((extra) =>
      changesAccess(skillSavePayload(draft, draft, extra)),
    ),
  ).toEqual([false, true, true]);
});

test('blank boxes and bad keys are refused before the request', () => {
  expect(skillDraftProblem(draft)).toBe('');
  for (const box of ['label', 'description', 'prompt'])
    expect(skillDraftProblem({ ...draft, [box]: ' ' })).not.toBe('');
  expect(skillKeyError('weekly-report_2')).toBe('');
  // The last key has 51 characters, so a key of that length is already too long.
  for (const key of ['', 'a b', '/a', 'a'.repeat(51)]) expect(skillKeyError(key)).not.toBe('');
});

test("the site's refusal of the key is kept apart from that of another field", () => {
  const refusal = (errors: object) => skillKeyRefusal(new HttpError(422, '', { errors }));
  expect(refusal({ label: ['太長'], key: ['已被使用'] })).toEqual({
    keyError: '已被使用',
    otherError: '太長',
  });
  expect(refusal({ label: ['太長'] })).toBeNull();
  // An error that is not an HttpError holds no refusal of the key.
  expect(skillKeyRefusal(new TypeError('Failed to fetch'))).toBeNull();
});
