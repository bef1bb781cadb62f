/*
 * Tests invitations and join requests against the practice site, through the same queries and
 * writes that the hooks use. `openTab` watches the three lists of the members tab without React,
 * and the tests compare its view with the tables and requests of the site. Several tests lose a
 * response or hold a request, to show what happens when the outcome is uncertain or the person
 * goes on typing. The last one also gives made-up query results to the view, for states that are
 * hard to reach through the site.
 */
import { QueryObserver } from '@tanstack/react-query';
import { HttpError, type HttpClient } from '@velmora/core/http/http-client';
import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import { rowsOf } from '@velmora/core/async/read';
import {
  invitationEndpoints,
  type ProjectInvitation,
} from '@velmora/core/settings/project/joining/invitation-requests';
import {
  joinRequestEndpoints,
  type JoinRequest,
} from '@velmora/core/settings/project/joining/join-request-requests';
import { memberEndpoints } from '@velmora/core/settings/project/members/member-requests';
import { membersTabView } from '@velmora/core/settings/project/members/members-tab-view';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { MARKET } from '../../../../../../practice-site/src/features/projects/seed';
import { createWorkspaceQueryClient } from '../../../platform/workspace-query-client';
import { membersQuery } from '../members/members-query';
import { createInvitationWrites, invitationsQuery } from './invitation-writes';
import { createInviteForm } from './invite-form-store';
import { createJoinRequestWrites, joinRequestsQuery } from './join-request-writes';

const projectId = MARKET.project;

/** The 成員 tab of 週末市集, for a person who may manage its members or not. */
async function openTab(http: HttpClient, canManage = true) {
  const cache = createWorkspaceQueryClient();
  const members = new QueryObserver(cache, membersQuery(http, projectId));
  const requests = new QueryObserver(cache, joinRequestsQuery(http, projectId, canManage));
  const invitations = new QueryObserver(cache, invitationsQuery(http, projectId, canManage));
  // A query observer starts to read once it has a subscriber. The empty listener is enough,
  // because the tests ask for the current result themselves.
  for (const observer of [members, requests, invitations]) observer.subscribe(() => {});
  const view = () =>
    membersTabView(members.getCurrentResult(), requests.getCurrentResult(), invitations.getCurrentResult());
  // Throws the name of the state if the tab is not loaded, so a test fails with the reason instead
  // of with a missing value.
  const shown = () => {
    const now = view();
    if (now.state !== 'loaded') throw new Error(now.state);
    const { joinRequests, invitations, ...more } = now.value;
    return { ...more, joinRequests: rowsOf(joinRequests), invitations: rowsOf(invitations) };
  };
  // Waits for the first reads to end. A failed state ends the wait too, and is then reported by
  // `shown`.
  await expect.poll(() => view().state).not.toBe('reading');
  return { view, shown, parts: { http, cache, projectId } };
}

test('an approved applicant becomes a member, and a cancelled invitation disappears, also after a lost response or a failure', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { shown, parts } = await openTab(http);
  const { approve } = createJoinRequestWrites(parts);
  expect(shown().subTabs.map(({ label }) => label)).toEqual(['成員', '申請中', '邀請中']);

  const [request] = shown().joinRequests as [JoinRequest];
  // The response is lost once. The approval must still resolve, and the applicant must become a
  // member.
  site.disturb({ ...joinRequestEndpoints.approve, answer: undefined, loseResponse: true, times: 1 });
  await approve(request);
  expect(shown().joinRequests).toEqual([]);
  // Polled, because `approve` does not wait until the members were read again.
  await expect.poll(() => shown().members.map(({ email }) => email)).toContain(request.email);

  const { cancel } = createInvitationWrites(parts);
  const [invitation] = shown().invitations as [ProjectInvitation];
  // Has no `times`, so cancelling keeps failing until `recover` is called.
  const recover = site.disturb({
    method: 'DELETE',
    path: invitationEndpoints.cancel.path,
    answer: { status: 500 },
  });
  await expect(cancel(invitation)).rejects.toThrow();
  // The row is dropped only after a successful request, so it is still there after the 500.
  expect(shown().invitations).toHaveLength(1);
  recover();
  // Removes the invitation behind the back of the list. Cancelling what is already gone must count
  // as done and drop the row.
  site.tables.projectInvitations.remove(invitation.id);
  await cancel(invitation);
  expect(shown().invitations).toEqual([]);
});

test('an invitation is only sent to a complete address, and the next one can be typed meanwhile', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { shown, parts } = await openTab(http);
  const { getState: form } = createInviteForm(createInvitationWrites(parts));
  // The blank text stops at `mayInvite`, and the other three at the check of the address. The
  // input keeps what was typed, so it can be corrected.
  for (const typed of ['  ', '王小明', 'wang@', 'a@b.com, c@d.com']) {
    form().type(typed);
    await form().submit();
    expect(form().email).toBe(typed);
  }
  expect(site.askedFor(invitationEndpoints.invite)).toEqual([]);

  // This address is complete, so the request is sent and the site refuses it. Nothing was typed
  // behind it, so the input stays unchanged.
  form().type('wu@velmora.example');
  await form().submit();
  expect(form()).toMatchObject({
    error: '這個人已經是專案成員。',
    email: 'wu@velmora.example',
    sending: false,
  });

  // The spaces belong to the typed text but not to the sent address. The form later cuts off the
  // whole typed text, including both spaces, which leaves exactly "next@".
  form().type(' new@atrium.example ');
  const held = site.hold(invitationEndpoints.invite);
  const sent = form().submit();
  await held.arrived();
  form().type(' new@atrium.example next@');
  // Returns at once, because the first invitation is still being sent.
  await form().submit();
  held.release();
  await sent;
  expect(form()).toMatchObject({ success: '已寄出邀請到 new@atrium.example', error: '', email: 'next@' });
  // One invitation was there from the start, and one was added.
  await expect.poll(() => shown().invitations).toHaveLength(2);
  // One request was refused for the existing member and one was accepted. The submit during
  // sending added none.
  expect(site.askedFor(invitationEndpoints.invite)).toHaveLength(2);
});

test('an invitation whose response was lost is not sent a second time', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { parts } = await openTab(http);
  site.disturb({ method: 'POST', path: invitationEndpoints.invite.path, loseResponse: true, times: 1 });
  const { invite } = createInvitationWrites(parts);
  // The capital letter differs from the address in the second attempt, yet both mean the same
  // person.
  await invite('New@atrium.example');
  expect(site.askedFor(invitationEndpoints.invite)).toHaveLength(1);

  // The list already has this person, so it does not tell whether the email was sent again.
  site.disturb({ method: 'POST', path: invitationEndpoints.invite.path, loseResponse: true, times: 1 });
  // With the outcome unknown, the call must fail with an error that says it may have been done,
  // and must not send again.
  await expect(invite('new@atrium.example')).rejects.toSatisfy(mayHaveBeenDone);
  expect(site.askedFor(invitationEndpoints.invite)).toHaveLength(2);
});

test('only people who may manage members read the join requests, and a list that cannot be read says so', async () => {
  const { site, http } = await openSite({ as: 'wu', seeds: ['projects'] });
  // The two disabled queries stay without data, which must not keep the tab in its reading state.
  const { shown } = await openTab(http, false);
  expect(shown()).toMatchObject({ canManage: false, subTabs: [{ label: '成員' }], joinRequests: [] });
  expect(site.askedFor(memberEndpoints.list)).toHaveLength(1);
  // The member list is the only thing that was requested from the site.
  expect(site.asked).toHaveLength(1);

  // Results in the shape that a query observer gives: `first` is still reading, `read` has
  // finished, and `refused` has failed without data.
  const first = { data: undefined, error: null, isFetching: true, isFetched: false };
  const read = { ...first, isFetching: false, isFetched: true };
  const members = { ...read, data: { data: [], can_manage: true, assignable_roles: [] } };
  const refused = { ...read, error: new HttpError(503, '', null) };
  // A manager sees the tab only when the invitations were read too, although members and requests
  // are ready.
  expect(membersTabView(members, { ...read, data: [] }, first).state).toBe('reading');
  // Without members there is no tab to show, so their failure counts even while the other lists
  // are being read.
  expect(membersTabView(refused, first, first)).toEqual({ state: 'failed', words: '載入成員失敗' });
  // A failure with earlier rows keeps them and marks them as stale. A failure without rows is
  // shown as failed in its own list, and the tab stays loaded.
  expect(membersTabView(members, { ...refused, data: [] }, refused)).toMatchObject({
    value: {
      joinRequests: { state: 'loaded', stale: { words: '載入申請失敗' } },
      invitations: { state: 'failed', words: '載入邀請失敗' },
    },
  });
  // The invitations are read again after each one that was sent. The tab and its dialog must stay visible.
  expect(membersTabView(members, { ...read, data: [] }, { ...read, isFetching: true }).state).toBe('loaded');
});
