import { QueryObserver } from '@tanstack/react-query';
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  capabilityGroups,
  roleCardCounts,
  roleCardsOf,
  roleCardTitle,
  toggleCapability,
} from '@velmora/core/settings/project/roles/role-cards';
import {
  roleDeleteCostLines,
  roleDeleteVerdict,
} from '@velmora/core/settings/project/roles/role-delete-cost';
import {
  type ProjectRole,
  readRoleDeleteCost,
  type RoleDeleteCost,
  roleEndpoints,
} from '@velmora/core/settings/project/roles/role-requests';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { openSite } from '@velmora/test-kit/site/open-site';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { expect, onTestFinished, test } from 'vitest';
import { MARKET } from '../../../../../../practice-site/src/features/projects/seed';
import { createViewDeletionFlow } from '../../../permission/view-deletion-flow';
import { createWorkspaceQueryClient } from '../../../platform/workspace-query-client';
import { createRoleCardStore } from './role-card-store';
import { createRoleTabStore, shownDeleteCost } from './role-tab-store';
import { roleDeleteOn, roleSavesTo } from './role-writes';
import { rolesQuery } from './roles-query';

const projectId = MARKET.project;

/** The 角色 tab of 週末市集. */
async function openTab(http: HttpClient) {
  const cache = createWorkspaceQueryClient();
  const observer = new QueryObserver(cache, rolesQuery(http, projectId));
  observer.subscribe(() => {});
  await expect.poll(() => observer.getCurrentResult().isSuccess).toBe(true);
  const answer = () => observer.getCurrentResult().data!;

  const parts = { http, cache, projectId };
  const roleDelete = createViewDeletionFlow(roleDeleteOn(parts), ({ id }: ProjectRole) => id);
  const readCost = (id: string) => readRoleDeleteCost(http, projectId, id);
  const { getState: tab } = createRoleTabStore({ readCost, roleDelete, isShown: () => true });
  const cards = () => roleCardsOf(answer().data, tab().newCard, tab().cardKeys);
  const timers = createHandTimers();

  const openCard = (key: string) => {
    const { role } = cards().find((card) => card.key === key)!;
    return createRoleCardStore({
      role,
      startOpen: false,
      save: roleSavesTo(parts),
      isRemoving: () => tab().removingIds.has(role.id),
      onSaved: (saved) => tab().saved(key, saved),
      onError: (line) => tab().failed(line),
      timers,
    }).getState;
  };
  const role = (name: string) => answer().data.find((each) => each.name === name);
  const readError = () => observer.getCurrentResult().error;
  return { tab, cards, openCard, answer, role, timers, roleDelete, readError };
}

test('when a new role is created, its card keeps its text and permissions', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { tab, cards, openCard, answer, role, timers } = await openTab(http);
  tab().addRole();
  const { key } = cards().at(-1)!;
  const card = openCard(key);
  const catalog = answer().capabilities;
  const tick = (value: string) =>
    card().editCapabilities(toggleCapability(catalog, card().capabilities, value));

  tick('profile');
  await timers.pass(1000);
  card().editName('客服');
  const create = site.hold(roleEndpoints.create, { at: 'response' });
  await timers.pass(600);
  await create.arrived();
  card().editName('客服主管');
  tick('automation');
  tick('members');
  await timers.pass(50);
  create.release();
  await card().flush();

  expect(role('客服主管')?.capabilities).toEqual(['members', 'profile', 'automation']);
  expect(cards().at(-1)).toMatchObject({ key, role: { name: '客服主管' } });
  expect([tab().newCard, card().name, card().saveState]).toEqual([null, '客服主管', 'saved']);
  expect(site.askedFor(roleEndpoints.create)).toHaveLength(1);
});

test('if creating a role is repeated after a lost response, there is only one role', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { tab, cards, openCard, answer } = await openTab(http);
  tab().addRole();
  const card = openCard(cards().at(-1)!.key);
  const recover = site.disturb({ method: 'POST', path: roleEndpoints.create.path, loseResponse: true });
  card().editName('會計');
  await card().flush();
  recover();
  card().editName('會計與出納');
  await card().flush();
  expect(answer().data.map(({ name }) => name)).toEqual(['擁有者', '企劃', '現場人員', '會計與出納']);
  expect(site.tables.projectRoles.where({ projectId })).toHaveLength(4);
});

test('if a card was opened long ago, a change affects only one permission, and the card then shows the others', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { tab, openCard, answer, timers } = await openTab(http);
  const card = openCard(MARKET.planner);
  const tick = (value: string) =>
    card().editCapabilities(toggleCapability(answer().capabilities, card().capabilities, value));
  const kept = () => site.tables.projectRoles.get(MARKET.planner)?.capabilities;

  // Another owner removes 管理成員 and adds 編輯專案資料.
  site.tables.projectRoles.patch(MARKET.planner, { capabilities: ['profile', 'ai_agent'] });
  const first = site.hold(roleEndpoints.change, { at: 'response' });
  tick('automation');
  await timers.pass(50);
  await first.arrived();
  tick('ai_agent');
  await timers.pass(50);
  first.release();
  await card().flush();
  expect(kept()).toEqual(['profile', 'automation']);
  expect(card().capabilities.toSorted()).toEqual(['automation', 'profile']);

  // The site has saved the permission, although the response was lost. Removing it again must be saved too.
  const lost = { method: 'PATCH', path: roleEndpoints.change.path, loseResponse: true, times: 1 } as const;
  site.disturb(lost);
  tick('profile');
  await card().flush();
  expect([card().saveState, kept()]).toEqual(['saved', ['automation']]);
  tick('profile');
  await card().flush();
  const recover = site.disturb({ ...lost, times: undefined });
  tick('members');
  await card().flush();
  recover();
  expect([card().saveState, tab().writeError]).toEqual(['idle', NO_RESPONSE_WORDS]);
  expect(kept()).toEqual(['members', 'profile', 'automation']);
  tick('members');
  await card().flush();
  expect(kept()).toEqual(['profile', 'automation']);
});

test('after a save, a card shows the name that another owner has given to the role, unless it was changed in this card', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { openCard, answer } = await openTab(http);
  const card = openCard(MARKET.planner);
  const renameElsewhere = (name: string) => site.tables.projectRoles.patch(MARKET.planner, { name });
  const kept = () => site.tables.projectRoles.get(MARKET.planner)?.name;

  renameElsewhere('市集企劃');
  card().editName('企劃組');
  card().editName('企劃');
  await card().flush();
  expect([kept(), card().name]).toEqual(['市集企劃', '市集企劃']);

  renameElsewhere('活動企劃');
  card().editCapabilities(toggleCapability(answer().capabilities, card().capabilities, 'automation'));
  await card().flush();
  expect([kept(), card().name]).toEqual(['活動企劃', '活動企劃']);
  card().editName('活動組');
  await card().flush();
  expect([kept(), card().name]).toEqual(['活動組', '活動組']);

  // A letter is typed, and taken back while it is being saved.
  const first = site.hold(roleEndpoints.change, { at: 'response' });
  card().editName('活動組員');
  const saved = card().flush();
  await first.arrived();
  card().editName('活動組');
  first.release();
  await saved;
  expect([kept(), card().name]).toEqual(['活動組員', '活動組']);
  await card().flush();
  expect([kept(), card().name]).toEqual(['活動組', '活動組']);

  // While one save runs, another one waits, and the person goes on typing.
  const late = site.hold(roleEndpoints.change);
  card().editName('企劃');
  void card().flush();
  await late.arrived();
  card().editName('企劃小');
  const next = card().flush();
  card().editName('企劃小組');
  late.release();
  await next;
  expect([kept(), card().name]).toEqual(['企劃小', '企劃小組']);
  await card().flush();

  // The save that waits may also be that of a permission, and not contain the name.
  const tick = (value: string) =>
    card().editCapabilities(toggleCapability(answer().capabilities, card().capabilities, value));
  const lateTick = site.hold(roleEndpoints.change);
  tick('automation');
  void card().flush();
  await lateTick.arrived();
  tick('automation');
  const nextTick = card().flush();
  card().editName('活動組');
  lateTick.release();
  await nextTick;
  expect([kept(), card().name]).toEqual(['企劃小組', '活動組']);
  await card().flush();
  expect([kept(), card().name]).toEqual(['活動組', '活動組']);

  // The typed letter is also taken back after a save whose response was lost.
  const recover = site.disturb({ method: 'PATCH', path: roleEndpoints.change.path, loseResponse: true });
  card().editName('活動組員');
  await card().flush();
  recover();
  card().editName('活動組');
  await card().flush();
  expect([kept(), card().name]).toEqual(['活動組', '活動組']);
});

test('if the role or the project no longer exists, a save reads the roles again', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { tab, openCard, role, readError } = await openTab(http);
  const card = openCard(MARKET.helper);
  site.tables.projectRoles.remove(MARKET.helper);
  card().editName('場務');
  await card().flush();
  await expect.poll(() => role('現場人員')).toBeUndefined();
  expect([tab().writeError, readError()]).toEqual(['找不到這個角色。', null]);

  site.tables.projectMembers.removeWhere({ projectId, personId: 'lin' });
  const planner = openCard(MARKET.planner);
  planner().editName('企劃組');
  await planner().flush();
  await expect.poll(readError).toMatchObject({ status: 404 });
});

test('a refused name is only sent again after the next edit, and is dropped together with the role', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { tab, openCard, cards, timers, role } = await openTab(http);
  const card = openCard(MARKET.helper);
  card().editName('企劃');
  await card().flush();
  expect([card().saveState, tab().writeError]).toEqual(['error', '已經有同名的角色。']);
  await timers.pass(5000);

  await tab().askDelete(role('現場人員')!);
  expect(roleDeleteVerdict(shownDeleteCost(tab())!)).toBe('沒有人持有這個角色，可以安心刪除。');
  await tab().confirmDelete();
  await card().flush();
  expect(cards().map(({ key }) => key)).toEqual([MARKET.owner, MARKET.planner]);
  expect(site.askedFor(roleEndpoints.change)).toHaveLength(1);
});

test('before deleting, the consequences are shown, and only the shown views are deleted', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { tab, role, roleDelete } = await openTab(http);
  const late = site.hold(roleEndpoints.deleteCost);
  const first = tab().askDelete(role('現場人員')!);
  await late.arrived();
  tab().cancelDelete();
  await tab().askDelete(role('企劃')!);
  late.release();
  await first;
  const cost = shownDeleteCost(tab())!;
  expect(roleDeleteCostLines(cost).map(({ text }) => text)).toEqual([
    '1 位成員持有這個角色',
    '1 個項目把權限給了這個角色',
  ]);
  expect(cost.stranded_views.named).toMatchObject([{ name: '攤位安排' }]);
  tab().cancelDelete();

  // If the delete would also remove a view that the question did not name, the person is asked again.
  await tab().askDelete(role('現場人員')!);
  const { grantLists, projectRoles } = site.tables;
  const list = grantLists.get(`custom-table:${MARKET.stalls}`)!;
  grantLists.put({ ...list, grants: list.grants.map((grant) => ({ ...grant, id: MARKET.helper })) });
  projectRoles.patch(MARKET.helper, { personIds: ['chen'] });
  await tab().confirmDelete();
  expect(roleDelete.store.getState().stranded?.views.named).toHaveLength(1);
  expect([role('現場人員')?.id, tab().writeError]).toEqual([MARKET.helper, '']);
  await Promise.all([tab().confirmViewDeletion(), tab().confirmViewDeletion()]);
  expect(role('現場人員')).toBeUndefined();
  expect(site.askedFor(roleEndpoints.remove)).toHaveLength(2);
});

test('a role card shows its name, numbers and permissions by group, and the question before a delete only consequences that exist', () => {
  const role = { id: 'r', name: '企劃', label: '擁有者', is_owner_role: false } as ProjectRole;
  expect([roleCardTitle(role, ''), roleCardTitle({ ...role, is_owner_role: true }, '')]).toEqual([
    '（還沒有名字）',
    '擁有者',
  ]);
  expect(roleCardCounts(2, 1, 4)).toBe('2 人 · 1/4 項權限');

  const item = (value: string, group: string) => ({ value, group, group_label: group, label: '', help: '' });
  const catalog = [item('a', 'x'), item('b', 'y'), item('c', 'x')];
  expect(capabilityGroups(catalog).map(({ items }) => items.map(({ value }) => value))).toEqual([
    ['a', 'c'],
    ['b'],
  ]);
  expect(toggleCapability(catalog, ['c', 'gone'], 'a')).toEqual(['a', 'c']);

  const cost: RoleDeleteCost = {
    members: 0,
    shareables: 2,
    chat_channels: 0,
    stranded_views: { named: [], unseen_count: 3 },
  };
  expect(roleDeleteCostLines(cost)).toEqual([{ key: 'shareables', text: '2 個項目把權限給了這個角色' }]);
});

test('a deletion that is refused after the person has left the roles is reported', async () => {
  const told: unknown[] = [];
  onTestFinished(pageUnsavedWork.onLostWords((...words) => void told.push(words)));
  const { getState: tab } = createRoleTabStore({
    readCost: async () => ({
      members: 0,
      shareables: 0,
      chat_channels: 0,
      stranded_views: { named: [], unseen_count: 0 },
    }),
    roleDelete: createViewDeletionFlow(
      () => Promise.reject(new Error('refused')),
      ({ id }: ProjectRole) => id,
    ),
    isShown: () => false,
  });
  await tab().askDelete({ id: '7', name: '現場人員' } as ProjectRole);
  await tab().confirmDelete();
  expect(told).toEqual([['', '「現場人員」刪除角色失敗']]);
});
