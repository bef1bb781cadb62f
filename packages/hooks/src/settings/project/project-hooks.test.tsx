import { memberEndpoints, type ProjectMember } from '@velmora/core/settings/project/members/member-requests';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expect, test } from 'vitest';
import { useMemberList } from './members/use-member-list';
import { useMembersTab } from './members/use-members-tab';
import { useRoleTicks } from './members/use-role-ticks';

const PROJECT = '7a1e0000-0000-4000-8000-000000000001';

function Members() {
  const tab = useMembersTab(PROJECT);
  const { rows, acts } = useMemberList(PROJECT, [], () => {});
  if (tab.state !== 'loaded') return null;
  const member = tab.value.members.find(({ id }) => id === 'wu')!;
  return (
    <Ticks
      member={member}
      writing={rows.busyIds.has('wu')}
      roles={tab.value.assignableRoles}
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
            onChange={() => void onChange(member, tick(role), role)}
          />
          {role.name}
        </label>
      ))}
      <output>{member.roles.map(({ name }) => name).join('、')}</output>
    </main>
  );
}

test('if three roles are selected while the site is slow, all three are saved', async () => {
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
