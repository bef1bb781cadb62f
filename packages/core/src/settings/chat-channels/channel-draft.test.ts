/*
 * Checks how a chat channel becomes a form draft and how the draft becomes a request body. New
 * channels are built from a blank draft. Changes are compared with the draft as opened and with a
 * second read of the channel, so edits by others survive. The last test runs the answer shape
 * first, to cover nulls from the site.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { channelChangePayloadOf, channelDraftOf, newChannelPayloadOf } from './channel-draft';
import { channelEndpoints } from './channel-requests';

const TYPES = [
  { value: 'line', label: 'LINE' },
  { value: 'facebook', label: 'Facebook' },
];
/**
 * Without a channel, the draft takes the first type, `line`, and the first place, `harbour`.
 */
const blank = channelDraftOf(null, TYPES, [{ project_id: 'harbour', name: '港邊書店', roles: [] }]);

test('only the fields of the chosen type are sent, and each token only for its own platform', () => {
  const draft = {
    ...blank,
    name: ' 書店 ',
    lineToken: ' line ',
    channelSecret: 's',
    pageToken: 'page',
    pageId: ' 42 ',
  };
  const shared = {
    project_id: 'harbour',
    name: '書店',
    is_active: true,
    notification_role_ids: [],
  };
  // The name is trimmed but the token keeps its spaces, and the page fields are left out although
  // they are filled in.
  expect(newChannelPayloadOf(draft)).toEqual({
    ...shared,
    type: 'line',
    channel_token: ' line ',
    channel_secret: 's',
  });
  // An empty Instagram account is sent as null, but an empty verify token as an empty string.
  const meta = { page_id: '42', verify_token: '', instagram_account_id: null };
  expect(newChannelPayloadOf({ ...draft, type: 'facebook' })).toEqual({
    ...shared,
    ...meta,
    type: 'facebook',
    channel_token: 'page',
  });
  // An empty secret must have no key at all, because sending it could overwrite the stored one.
  expect(newChannelPayloadOf({ ...draft, type: 'facebook', pageToken: '' })).not.toHaveProperty(
    'channel_token',
  );
});

test('a save sends the whole form with what others have changed meanwhile, but no secret that was left empty', async () => {
  const stored = {
    project_id: 'harbour',
    type: 'line',
    name: '工作室',
    is_active: false,
    notification_role_ids: ['a', 'b'],
    page_id: '',
    verify_token: '',
    instagram_account_id: '',
    has_channel_token: true,
    has_channel_secret: true,
    has_app_secret: false,
  };
  const opened = channelDraftOf(stored, TYPES);
  // Stands for a change by somebody else while the form was open: a new name, role `b` removed and
  // `c` added.
  const read = async () => ({ ...stored, name: '新工作室', notification_role_ids: ['a', 'c'] });
  const draft = { ...opened, isActive: true, roleIds: ['a', 'b', 'd'], lineToken: ' t ' };
  // The name was not edited here, so the newest one is sent. For the roles, `b` stays removed, `d`
  // is added by this form and `c` by the other person.
  expect(await channelChangePayloadOf(draft, opened, read)()).toEqual({
    name: '新工作室',
    is_active: true,
    notification_role_ids: ['a', 'd', 'c'],
    channel_token: ' t ',
  });
});

test('a save keeps the values of the opened channel that are missing when the channel is read again before the save', async () => {
  const project = { project_id: 'harbour', type: 'facebook' };
  const secrets = { has_channel_token: true, has_channel_secret: false, has_app_secret: true };
  const stored = {
    name: '店',
    is_active: false,
    notification_role_ids: ['a'],
    page_id: '42',
    verify_token: 'v',
  };
  const opened = channelDraftOf({ ...project, ...secrets, ...stored }, TYPES);
  // The second read lacks the form's fields, so they are filled in from the opened draft instead
  // of from defaults such as an active channel.
  const read = async () => ({ ...project, ...secrets });
  expect(await channelChangePayloadOf({ ...opened, name: '書店' }, opened, read)()).toMatchObject({
    ...stored,
    name: '書店',
  });
});

test('a channel opens if the site sends null for what it does not have', () => {
  const sent = { project_id: null, type: 'line', name: '店', is_active: null, notification_role_ids: null };
  const opened = channelDraftOf(v.parse(channelEndpoints.read.answer, sent), TYPES);
  // A null `is_active` opens as active, and null roles as an empty list.
  expect(opened).toMatchObject({ name: '店', isActive: true, roleIds: [] });
});
