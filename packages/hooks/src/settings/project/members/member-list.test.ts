/*
 * Runs the actions of the member list against a practice site and compares what the cache shows
 * with what the tables of the site hold. Each test opens a site, then calls `openList`, which
 * reads the members and connects the writes, the row state, the transfer and the question about
 * views on one cache. Timing is steered with `site.hold`, and failures with `site.disturb`, so a
 * hold or a disturbance must be in place before the request that it is meant for.
 */
import { QueryObserver } from '@tanstack/react-query';
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import { tickedRoles, toggleMemberRole } from '@velmora/core/settings/project/members/member-list';
import {
  memberEndpoints,
  type ProjectMember,
  type RoleReference,
} from '@velmora/core/settings/project/members/member-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test, vi } from 'vitest';
import { MARKET } from '../../../../../../practice-site/src/features/projects/seed';
import { createViewDeletionFlow } from '../../../permission/view-deletion-flow';
import { createWorkspaceQueryClient } from '../../../platform/workspace-query-client';
import { createRowActs } from '../../../shared/row-acts';
import { createHandOverStore } from './hand-over-store';
import { memberListActs, type RoleChange, roleChangeKey } from './member-list-acts';
import { memberRequestsOver } from './member-requests-over';
import { createMemberWrites } from './member-writes';
import { membersQuery } from './members-query';

const project = MARKET.project;

/** The members of 週末市集 and the actions of the list. */
async function openList(http: HttpClient) {
  const cache = createWorkspaceQueryClient();
  const query = membersQuery(http, project);
  const observer = new QueryObserver(cache, query);
  // The empty subscriber keeps the query active. `invalidateQueries` only refetches active queries
  // by default, so without it the reread after a failed role change would only mark the list as
  // stale.
  observer.subscribe(() => {});
  // `answer` asserts that the cache holds data, so the first read must be finished before the
  // helpers are used.
  await expect.poll(() => observer.getCurrentResult().isSuccess).toBe(true);

  const writes = createMemberWrites({ http, cache, projectId: project });
  const rows = createRowActs<ProjectMember>();
  const handOver = createHandOverStore({
    requests: memberRequestsOver(http),
    projectId: project,
    onRefusedLate() {},
  });
  // Only the id of the member goes into the write. The rest of the change, with its role ids, is
  // passed on as it is, and `deleteStrandedViews` comes from the flow.
  const roleChange = createViewDeletionFlow<RoleChange>(
    ({ member, ...roles }, deleteStrandedViews) =>
      writes.setRoles({ ...roles, memberId: member.id, deleteStrandedViews }),
    roleChangeKey,
  );
  const onLeft = vi.fn();
  const answer = () => cache.getQueryData(query.queryKey)!;
  return {
    acts: memberListActs({ ...writes, acts: rows, handOver, roleChange, onLeft }),
    rows: rows.store.getState,
    handOver: handOver.getState,
    stranded: () => roleChange.store.getState().stranded,
    answer,
    ids: () => answer().data.map(({ id }) => id),
    // Looks the row up in the cache on each call, so a test that calls it again after a change
    // sees the current roles.
    member: (id: string) => answer().data.find((each) => each.id === id)!,
    onLeft,
  };
}

const rolesOf = ({ roles }: ProjectMember) => roles.map(({ name }) => name);

test('roles that are selected quickly are all saved, however long each request takes', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { acts, answer, member, rows } = await openList(http);
  const [owner, planner, helper] = answer().assignable_roles as [RoleReference, RoleReference, RoleReference];
  const held = member('chen').roles;
  const writing = () => rows().busyIds.has('chen');
  // Plays the part of the state in `useRoleTicks`: the last selection that was sent, which counts
  // for `tickedRoles` while a write is running.
  let sent: readonly RoleReference[] | null = null;
  const tick = (role: RoleReference) => {
    sent = toggleMemberRole(tickedRoles(member('chen').roles, sent, writing()), role);
    return acts.changeRoles(member('chen'), sent, role);
  };
  expect(held).toEqual([planner]);

  const first = site.hold(memberEndpoints.setRoles);
  // Neither call is awaited, so the helper role is selected while the request for the owner role
  // is still held.
  const ticks = [tick(owner), tick(helper)];
  await first.arrived();
  // The second hold is set before the first is released. Otherwise the next request could pass
  // before the test is able to stop it.
  const second = site.hold(memberEndpoints.setRoles);
  first.release();
  await second.arrived();
  // The first response does not contain the second change.
  expect(rolesOf(member('chen'))).toEqual(['擁有者', '企劃']);
  // The owner role was added by the first change and is taken away again here, while the second
  // request is open. Starting from 企劃, the three changes add 擁有者, add 現場人員 and remove 擁有者, which
  // leaves 企劃 and 現場人員.
  ticks.push(tick(owner));
  second.release();
  expect(await Promise.all(ticks)).toEqual([true, true, true]);
  expect(rolesOf(member('chen'))).toEqual(['企劃', '現場人員']);
  expect(writing()).toBe(false);
  // Three selections make three requests. None is merged with another or dropped, although the
  // first and the third cancel each other out.
  expect(site.askedFor(memberEndpoints.setRoles)).toHaveLength(3);
});

test('if the list was read long ago, a change affects only the selected role', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  // With the same name for everybody, sorting by name cannot decide the order, so the comparison
  // of ids at the end shows whether a saved row keeps its place.
  for (const { id } of site.tables.people.all()) site.tables.people.patch(id, { name: '王小明' });
  const { acts, answer, member, ids } = await openList(http);
  const idsBefore = ids();
  const [owner, planner, helper] = answer().assignable_roles;
  // Another owner makes 吳思穎 an owner, and later takes that role away again. Both times, this window still shows the
  // previous roles.
  site.tables.projectRoles.patch(owner!.id, { personIds: ['lin', 'wu'] });
  // The list that is passed holds only the helper role, but the owner role given by the other
  // window survives. What counts is the last argument, the role that was selected.
  await acts.changeRoles(member('wu'), [helper!], helper!);
  expect(rolesOf(member('wu'))).toEqual(['擁有者', '現場人員']);
  site.tables.projectRoles.patch(owner!.id, { personIds: ['lin'] });
  // The reverse case: the list still contains the owner role, which the site has already taken
  // away. Only 企劃 is added, and the owner role does not come back.
  await acts.changeRoles(member('wu'), [owner!, helper!, planner!], planner!);
  expect(rolesOf(member('wu'))).toEqual(['企劃', '現場人員']);
  // A changed row does not move below others with the same name.
  expect(ids()).toEqual(idsBefore);
});

test('a role change that would delete a view shows a question, which stays open when another member is changed', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { acts, answer, member, stranded, rows } = await openList(http);
  const [, planner, helper] = answer().assignable_roles;
  // 企劃 is the only role of this member. Taking it away would delete a view, so the change is not
  // saved yet and waits as a question.
  await acts.changeRoles(member('chen'), [], planner!);
  // The response to the next role change is lost once. The change of the other member must still
  // count as successful and must leave the waiting question alone.
  site.disturb({ method: 'PATCH', path: memberEndpoints.setRoles.path, loseResponse: true, times: 1 });
  expect(await acts.changeRoles(member('wu'), [helper!], helper!)).toBe(true);
  // Another change that was running at the same time does not close the question either.
  expect(await acts.changeRoles(member('chen'), [helper!], helper!)).toBe(true);
  expect(stranded()).toMatchObject({
    target: { member: { id: 'chen' }, roleIds: [] },
    views: { named: [{ kind_label: '看板', name: '攤位安排' }], unseen_count: 0 },
  });
  // 企劃 is still there because its removal waits for the answer, while 現場人員 was added in the
  // meantime.
  expect([rows().error, rolesOf(member('chen'))]).toEqual(['', [planner!.name, helper!.name]]);

  // The question was asked with an empty list of roles, but confirming it only takes 企劃 away.
  // 現場人員, which was added after the question appeared, stays.
  await acts.confirmRoleChange(member('chen'));
  expect([stranded(), rolesOf(member('chen')), rolesOf(member('wu'))]).toEqual([
    null,
    ['現場人員'],
    ['現場人員'],
  ]);
  expect(site.tables.tableViews.all()).toEqual([]);
});

test('a member who owns nothing is removed after a simple question, also if the response is lost', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { acts, member, rows, ids, handOver } = await openList(http);
  // This member owns nothing, so the row asks the simple question and no transfer is opened.
  await acts.askToRemove(member('wu'));
  expect([rows().asking?.id, handOver().handingOver]).toEqual(['wu', null]);
  // The site carries out the removal but its response never arrives. `removeAsked` must still
  // report success and take the row out of the list.
  site.disturb({ path: memberEndpoints.remove.path, method: 'DELETE', loseResponse: true, times: 1 });
  expect(await acts.removeAsked()).toBe(true);
  expect(ids()).not.toContain('wu');
  expect(site.tables.projectMembers.find({ projectId: project, personId: 'wu' })).toBeUndefined();
});

test('a transfer only affects its own member, even if another one is opened meanwhile', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  // Gives the second member a skill too. Without it, asking to remove that member would show the
  // simple question, and no second transfer could be open when the refusal arrives.
  site.tables.agentSkills.add({
    ...site.tables.agentSkills.all()[0]!,
    key: 'of-wu',
    ownerId: 'wu',
  });
  const { acts, member, handOver, ids } = await openList(http);
  await acts.askToRemove(member('chen'));
  expect(handOver().handingOver).toMatchObject({
    memberId: 'chen',
    mode: 'remove',
    ownedWork: [
      { kind: 'skill', label: '技能', count: 1 },
      { kind: 'board-view', label: '看板', count: 1 },
    ],
  });

  // The site refuses because 吳思穎 may not open the table of the board. When the refusal arrives,
  // the person has opened another member.
  const refused = site.hold(memberEndpoints.remove, { at: 'response' });
  const sent = acts.handOverTo('wu');
  await refused.arrived();
  // The first transfer is closed and another is opened while the request of the first is still
  // running.
  handOver().close();
  await acts.askToRemove(member('wu'));
  refused.release();
  await sent;
  // The late refusal belongs to the closed transfer. It must neither show its views here nor leave
  // this transfer marked as sending.
  expect(handOver()).toMatchObject({ handingOver: { memberId: 'wu' }, stranded: null, sending: false });
  expect(ids()).toEqual(['wu', 'lin', 'chen']);

  handOver().close();
  await acts.askToRemove(member('chen'));
  // The same transfer again, this time without a delay. The refusal now meets the open transfer it
  // belongs to, so the question about the views is shown there.
  await acts.handOverTo('wu');
  expect(handOver().stranded).toMatchObject({ receiverId: 'wu', views: { unseen_count: 0 } });
  // Cancelling drops only the question about the views. The transfer stays open, so another
  // receiver can be chosen.
  handOver().cancelDeletion();
  expect(handOver().handingOver?.memberId).toBe('chen');
  // The connection is cut until `recover` is called. The first attempt for this receiver therefore
  // ends with an error in the open transfer, and the second one succeeds.
  const recover = site.disturb({ method: 'DELETE', cut: true });
  await acts.handOverTo('lin');
  recover();
  expect(handOver().sendError).toBe(NO_RESPONSE_WORDS);
  await acts.handOverTo('lin');
  expect(handOver().handingOver).toBeNull();
  expect(ids()).toEqual(['wu', 'lin']);
  expect(site.tables.tableViews.all()).toMatchObject([{ name: '攤位安排', ownerId: 'lin' }]);
});

test('leaving a project calls `onLeft` once, and the project can then no longer be read', async () => {
  // The site is opened as the member who is removed below, which turns the removal into leaving.
  const { site, http } = await openSite({ as: 'chen', seeds: ['projects'] });
  const { acts, member, handOver, onLeft, ids } = await openList(http);
  // Reading the owned items fails until `recover` is called, so `askToRemove` falls back to the
  // simple question.
  const recover = site.disturb({ path: memberEndpoints.ownedWork.path, answer: { status: 500 } });
  await acts.askToRemove(member('chen'));
  // What the person owns could not be read, so it is only known from the refusal.
  expect(handOver().handingOver).toBeNull();
  recover();
  // The site refuses the removal because the member owns something, and the refusal opens the
  // transfer in the mode `leave`.
  await acts.removeAsked();
  expect(handOver().handingOver).toMatchObject({ memberId: 'chen', mode: 'leave' });
  await acts.handOverTo('lin');
  expect(onLeft).toHaveBeenCalledOnce();
  // The cached list keeps the row on purpose: `afterMemberRemoved` changes nothing when the person
  // has left.
  expect(ids()).toContain('chen');
  // Calls the query function directly, because the cache still holds the old list and would hide
  // that the site now answers with 404. The function ignores its argument, so an empty object is
  // enough.
  await expect(membersQuery(http, project).queryFn!({} as never)).rejects.toMatchObject({ status: 404 });
});
