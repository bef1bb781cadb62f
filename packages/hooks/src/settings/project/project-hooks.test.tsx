import { memberEndpoints, type ProjectMember } from '@velmora/core/settings/project/members/member-requests';
import type { RoleCardOnList } from '@velmora/core/settings/project/roles/role-cards';
import { toggleCapability } from '@velmora/core/settings/project/roles/role-cards';
import { type RoleListAnswer, roleEndpoints } from '@velmora/core/settings/project/roles/role-requests';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { passTime } from '@velmora/test-kit/pass-time';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { useMemberList } from './members/use-member-list';
import { useMembersTab } from './members/use-members-tab';
import { useRoleTicks } from './members/use-role-ticks';
import { useRoleCard } from './roles/use-role-card';
import { useRoleTab } from './roles/use-role-tab';

const PROJECT = '7a1e0000-0000-4000-8000-000000000001';

function Roles() {
  const { roles, cards, tab } = useRoleTab(PROJECT);
  return (
    <main>
      <button onClick={tab.addRole}>新增角色</button>
      {cards.map((card) => (
        <Role key={card.key} card={card} answer={roles.data!} tab={tab} />
      ))}
    </main>
  );
}

function Role({
  card,
  answer,
  tab,
}: {
  card: RoleCardOnList & { startOpen: boolean; removing: boolean };
  answer: RoleListAnswer;
  tab: ReturnType<typeof useRoleTab>['tab'];
}) {
  const { fold, drafts, shown, saveState } = useRoleCard({
    ...card,
    projectId: PROJECT,
    canManage: answer.can_manage,
    catalogSize: answer.capabilities.length,
    onSaved: (role) => tab.saved(card.key, role),
    onError: tab.failed,
  });
  if (!fold.open) return <p>{shown.title}</p>;
  return (
    <section aria-label={shown.title}>
      <input
        aria-label="角色名稱"
        value={drafts.name}
        onChange={({ target }) => drafts.editName(target.value)}
      />
      {answer.capabilities.map(({ value, label }) => (
        <label key={value}>
          <input
            type="checkbox"
            checked={drafts.capabilities.includes(value)}
            onChange={() =>
              drafts.editCapabilities(toggleCapability(answer.capabilities, drafts.capabilities, value))
            }
          />
          {label}
        </label>
      ))}
      <output>{saveState}</output>
    </section>
  );
}

test('a name typed on while its role is being made stays in one box, with the focus and the ticks', async () => {
  const { screen, site } = await openApp({ app: <Roles />, seed: ['projects'] });
  await expect.element(screen.getByText('現場人員')).toBeVisible();
  await screen.getByRole('button', { name: '新增角色' }).click();
  const name = screen.getByRole('textbox');
  await name.click();
  await userEvent.keyboard('客服');
  await passTime(600);
  await expect.element(screen.getByRole('main').getByRole('status').last()).toHaveTextContent('saved');
  await userEvent.keyboard('主管');
  await expect.element(name).toHaveValue('客服主管');
  await expect.element(name).toHaveFocus();
  for (const label of ['管理成員', '設定 AI Agent', '管理自動化設定'])
    await screen.getByRole('checkbox', { name: label }).click();
  await passTime(600);
  await expect
    .poll(async () => (await site.tables.projectRoles.find({ name: '客服主管' }))?.capabilities)
    .toEqual(['members', 'ai_agent', 'automation']);
  expect(await site.askedFor(roleEndpoints.create)).toHaveLength(1);
});

function Members() {
  const tab = useMembersTab(PROJECT);
  const { rows, acts } = useMemberList(PROJECT, () => {});
  if (tab.state !== 'shown') return null;
  const member = tab.members.find(({ id }) => id === 'wu')!;
  return (
    <Ticks
      member={member}
      writing={rows.busyIds.has('wu')}
      roles={tab.assignableRoles}
      onChange={acts.changeRoles}
    />
  );
}

function Ticks({
  member,
  writing,
  roles,
  onChange,
}: {
  member: ProjectMember;
  writing: boolean;
  roles: ProjectMember['roles'];
  onChange: ReturnType<typeof useMemberList>['acts']['changeRoles'];
}) {
  const { ticked, tick } = useRoleTicks(member.roles, writing);
  return (
    <main>
      {roles.map((role) => (
        <label key={role.id}>
          <input
            type="checkbox"
            checked={ticked.some(({ id }) => id === role.id)}
            onChange={() => void onChange(member, tick(role))}
          />
          {role.name}
        </label>
      ))}
      <output>{member.roles.map(({ name }) => name).join('、')}</output>
    </main>
  );
}

test('three roles ticked while the site is slow are three roles held', async () => {
  const { screen, site } = await openApp({ app: <Members />, seed: ['projects'] });
  const stop = await site.disturb({ method: 'PATCH', path: memberEndpoints.setRoles.path, lateMs: 300 });
  for (const name of ['擁有者', '企劃', '現場人員']) await screen.getByRole('checkbox', { name }).click();
  await expect
    .element(screen.getByRole('main').getByRole('status').last())
    .toHaveTextContent('擁有者、企劃、現場人員');
  for (const name of ['擁有者', '企劃', '現場人員'])
    await expect.element(screen.getByRole('checkbox', { name })).toBeChecked();
  await stop();

  await site.disturb({
    method: 'PATCH',
    path: memberEndpoints.setRoles.path,
    answer: { status: 500 },
    times: 1,
  });
  await screen.getByRole('checkbox', { name: '企劃' }).click();
  await expect.poll(() => site.askedFor(memberEndpoints.setRoles)).toHaveLength(4);
  await expect.element(screen.getByRole('checkbox', { name: '企劃' })).toBeChecked();
});
