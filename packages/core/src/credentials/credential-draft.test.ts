/*
 * Checks the credential form from a row's edit button to the body of its request, and the address
 * helpers for connected accounts. The functions under test take and return plain values, so the
 * cases are literals and nothing is sent.
 */
import { expect, test } from 'vitest';
import { installHintOf, showsRetiredGrantHint, withoutInstallHint, withServices } from './account-connection';
import {
  accountPayloadFor,
  fieldText,
  holdsTypedData,
  payloadFor,
  withFirstKind,
  withKind,
} from './credential-draft';
import {
  CREDENTIAL_DATA_HALF_FILLED as HALF,
  CREDENTIAL_DATA_MISSING as EMPTY,
  CREDENTIAL_KIND_NOT_EDITABLE as UNKNOWN,
  CREDENTIAL_NAME_MISSING as NAMELESS,
} from './credential-form-words';
import type { CredentialKindField } from './credential-kinds';
import { credentialEditOf, isReconnectAct } from './credential-row-acts';

const box = (key: string, optional = false): CredentialKindField => ({
  key,
  label: key,
  kind: 'text',
  secret: false,
  options: [],
  optional,
});
/**
 * Two required fields and an optional one are the least that can tell a half-filled credential
 * from a complete one.
 */
const ACCOUNT = [box('user'), box('password'), box('note', true)];

// Each row runs twice, for a saved and for a new credential. They differ when all fields are
// blank: the saved one sends just its name, the new one is refused. With `user` alone, the
// required `password` is empty, so both are refused. In the last row `other` disappears, because
// the body is built from the given fields and not from the keys of the draft.
test.each([
  { title: 'with only a name, the stored values stay', data: {}, saved: { name: '信箱' }, created: EMPTY },
  { title: 'spaces count as an empty field', data: { user: ' ' }, saved: { name: '信箱' }, created: EMPTY },
  {
    title: 'an empty required field is refused if another one is filled',
    data: { user: 'lin' },
    saved: HALF,
    created: HALF,
  },
  { title: 'filling only an optional field is refused', data: { note: 'x' }, saved: HALF, created: HALF },
  {
    title: 'complete values are trimmed, and empty optional fields are included',
    data: { user: ' lin ', password: ' a b ', other: 'typed for another kind' },
    saved: { name: '信箱', data: { user: 'lin', password: 'a b', note: '' } },
    created: { name: '信箱', type: 'mail', data: { user: 'lin', password: 'a b', note: '' } },
  },
])('$title', ({ data, saved, created }) => {
  const draft = { name: ' 信箱 ', type: 'mail', data: data as Record<string, string> };
  // Returns either the body or the reason for refusal, so one comparison covers both outcomes.
  const sent = (isNew: boolean) => {
    const built = payloadFor(draft, isNew, ACCOUNT);
    return built.ok ? built.payload : built.why;
  };
  expect([sent(false), sent(true)]).toEqual([saved, created]);
});

test('a missing name is reported before missing fields, and an account sends only its name', () => {
  const draft = { name: ' ', type: 'mail', data: { user: 'lin' } };
  // The empty field list would be refused too, so this shows that the name is checked first.
  expect(payloadFor(draft, false, [])).toEqual({ ok: false, why: NAMELESS });
  expect(payloadFor({ ...draft, name: 'a' }, false, [])).toEqual({ ok: false, why: UNKNOWN });
  expect(accountPayloadFor(draft)).toEqual({ ok: false, why: NAMELESS });
  expect(accountPayloadFor({ ...draft, name: ' a ' })).toEqual({ ok: true, payload: { name: 'a' } });
});

test('each kind keeps its own typed text, which counts as unsaved while another kind is picked', () => {
  const kinds = ['mail', 'key'].map((value) => ({ value, label: value, note: '', fields: [] }));
  const first = withFirstKind({ name: '', type: '', data: {} }, kinds);
  expect(first.type).toBe('mail');
  const typed = { ...first, data: { value: 'secret' } };
  // A draft that already has a type comes back as the same object, even when the list now starts
  // with another kind.
  expect(withFirstKind(typed, kinds.toReversed())).toBe(typed);
  const other = withKind(typed, 'key');
  // The visible data is empty, yet the draft still counts as typed, because `secret` has moved to
  // `others` under `mail`.
  expect([other.type, other.data, holdsTypedData(other)]).toEqual(['key', {}, true]);
  // `withKind` stores the current values before it looks up the requested kind, so picking `mail`
  // gives back the same object whether it is the current kind or an earlier one.
  for (const draft of [typed, other]) expect(withKind(draft, 'mail').data).toBe(typed.data);
  // Every plain object inherits a `constructor`, so a field with that key must not show the
  // inherited value.
  expect(fieldText(typed, box('constructor'))).toBe('');
});

test('the edit button opens the form of a typed credential, an account or a page, and other actions open no form', () => {
  const call = (key: string, values = {}, method: string | null = null) => ({
    key,
    url: '/credential/1',
    method,
    values,
    confirm: null,
  });
  const typed = { name: '出版社', type: 'headerAuth' };
  expect(credentialEditOf(call('edit', typed))).toEqual({ kind: 'form', initial: typed });
  // The presence of the key `brand` decides, not its value, so a page without a saved Brand is
  // still a page.
  expect(credentialEditOf(call('edit', { name: '港邊', brand: null }))).toEqual({
    kind: 'page',
    name: '港邊',
    brand: null,
  });
  const account = { name: 'lin', type: 'google', kind_label: 'Google', services: 'drive,calendar' };
  // The comma text becomes a list, and the absent `drive_picker` becomes null.
  expect(credentialEditOf(call('edit', { ...account, reconnect: '/walk' }))).toMatchObject({
    initial: {
      account: {
        kindLabel: 'Google',
        services: ['drive', 'calendar'],
        reconnect: '/walk',
        drivePicker: null,
      },
    },
  });
  // Both functions require a null method, so the same key with `PATCH` or `POST` is not accepted.
  expect([
    credentialEditOf(call('reconnect')),
    credentialEditOf(call('edit', typed, 'PATCH')),
    isReconnectAct(call('reconnect')),
    isReconnectAct(call('reconnect', {}, 'POST')),
  ]).toEqual([null, null, true, false]);
});

test('the hints that the site adds to the address after an account was connected are read, and the services to permit are added to an address', () => {
  expect(installHintOf('?install=github&credentials.page=2')).toBe('github');
  expect(withoutInstallHint('?install=github&credentials.page=2')).toBe('?credentials.page=2');
  // With no parameter left, the question mark goes as well.
  expect(withoutInstallHint('?install=github')).toBe('');
  expect([showsRetiredGrantHint('?google=retired-grant'), showsRetiredGrantHint('?google=no')]).toEqual([
    true,
    false,
  ]);
  const started = withServices('/walk?place=1', ['drive', 'calendar']);
  // The address already has a query, so the services are joined with `&`. The brackets of
  // `services[]` are percent-encoded in the text, which is why the address is parsed before
  // comparing.
  expect(new URL(started, 'https://site.test').searchParams.getAll('services[]')).toEqual([
    'drive',
    'calendar',
  ]);
  expect(withServices('/walk', [])).toBe('/walk');
});
