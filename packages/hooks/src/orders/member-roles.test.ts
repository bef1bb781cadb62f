import { QueryObserver } from '@tanstack/react-query';
import { tickedRoles, toggleMemberRole } from '@velmora/core/settings/project/members/member-list';
import type { ProjectMember, RoleReference } from '@velmora/core/settings/project/members/member-requests';
import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, test } from 'vitest';
import { MARKET } from '../../../../practice-site/src/features/projects/seed';
import { createViewDeletionFlow } from '../permission/view-deletion-flow';
import { createWorkspaceQueryClient } from '../platform/workspace-query-client';
import { memberListActs, type RoleChange, roleChangeKey } from '../settings/project/members/member-list-acts';
import { createMemberWrites } from '../settings/project/members/member-writes';
import { membersQuery } from '../settings/project/members/members-query';
import { createRowActs } from '../shared/row-acts';

// Reads wait for their response too. `read` is what opening the panel with the roles does.
test('a member has the roles that were ticked last', async () => {
  const found = await findBrokenOrder({
    seeds: ['projects'],
    upTo: 3,
    random: 150,
    fates: ['reach', 'answer', 'overtake', 'lose'],
    holds: (_, path) => path.includes('/api/members'),
    async open({ site, http, rest }) {
      const { projectRoles } = site.tables;
      projectRoles.patch(MARKET.owner, { personIds: ['lin'] });
      projectRoles.patch(MARKET.helper, { personIds: [] });
      const cache = createWorkspaceQueryClient();
      const query = membersQuery(http, MARKET.project);
      const stop = new QueryObserver(cache, query).subscribe(() => {});
      await rest(500);
      const writes = createMemberWrites({ http, cache, projectId: MARKET.project });
      const rows = createRowActs<ProjectMember>();
      const roleChange = createViewDeletionFlow<RoleChange>(
        ({ member, ...roles }, deleteStrandedViews) =>
          writes.setRoles({ ...roles, memberId: member.id, deleteStrandedViews }),
        roleChangeKey,
      );
      const acts = memberListActs({
        ...writes,
        acts: rows,
        handOver: null as never,
        roleChange,
        onLeft() {},
      });
      const chen = () => cache.getQueryData(query.queryKey)!.data.find(({ id }) => id === 'chen')!;
      const writing = () => rows.store.getState().busyIds.has('chen');
      let sent: readonly RoleReference[] | null = null;
      rows.store.subscribe(() => {
        if (!writing()) sent = null;
      });
      const shown = () => tickedRoles(chen().roles, sent, writing());
      const offered = cache.getQueryData(query.queryKey)!.assignable_roles;
      const last = new Set<string>([MARKET.planner]);
      const tick = (roleId: string) => () => {
        const role = offered.find(({ id }) => id === roleId)!;
        sent = toggleMemberRole(shown(), role);
        if (sent.some(({ id }) => id === roleId)) last.add(roleId);
        else last.delete(roleId);
        void acts.changeRoles(chen(), sent, role);
      };
      return {
        steps: {
          owner: tick(MARKET.owner),
          helper: tick(MARKET.helper),
          read: () => void cache.invalidateQueries({ queryKey: query.queryKey }),
        },
        fault() {
          stop();
          const stored = projectRoles.all().filter(({ personIds }) => personIds.includes('chen'));
          const all = [[...last], stored.map(({ id }) => id), shown().map(({ id }) => id)].map((ids) =>
            ids.sort().join(),
          );
          return new Set(all).size === 1 || rows.store.getState().error ? null : all;
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});
