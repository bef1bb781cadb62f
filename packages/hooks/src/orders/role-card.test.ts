import { updateRole } from '@velmora/core/settings/project/roles/role-requests';
import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, test } from 'vitest';
import { MARKET } from '../../../../practice-site/src/features/projects/seed';
import { createWorkspaceQueryClient } from '../platform/workspace-query-client';
import { createRoleCardStore } from '../settings/project/roles/role-card-store';
import { roleSavesTo } from '../settings/project/roles/role-writes';
import { rolesQuery } from '../settings/project/roles/roles-query';

// A colleague changes another permission of the role, and the list is read again.
test('a role has the name and the permissions that were chosen last', async () => {
  const found = await findBrokenOrder({
    seeds: ['projects'],
    failedOnce: ['members, automation, automation, answer, automation'],
    upTo: 3,
    random: 150,
    async open({ site, http, elsewhere, timers }) {
      const roles = site.tables.projectRoles;
      const stored = () => roles.get(MARKET.planner)!;
      roles.patch(MARKET.planner, { name: '企劃', capabilities: ['members', 'automation'] });
      const cache = createWorkspaceQueryClient();
      const read = async () => {
        const { data } = await cache.fetchQuery({ ...rolesQuery(elsewhere, MARKET.project), staleTime: 0 });
        return data.find(({ id }) => id === MARKET.planner)!;
      };
      const said: string[] = [];
      const { getState: card } = createRoleCardStore({
        role: await read(),
        startOpen: false,
        save: roleSavesTo({ http, cache, projectId: MARKET.project }),
        isRemoving: () => false,
        onSaved() {},
        onError: (line) => void said.push(line),
        timers,
      });
      const toggled = (list: readonly string[], value: string) =>
        list.includes(value) ? list.filter((each) => each !== value) : [...list, value];
      const last = { name: '企劃', members: true, automation: true };
      const press = (value: 'members' | 'automation') => () => {
        const next = toggled(card().capabilities, value);
        last[value] = next.includes(value);
        card().editCapabilities(next);
      };
      const name = (words: string) => () => {
        if (last.name === words) return false;
        card().editName((last.name = words));
      };
      return {
        steps: {
          members: press('members'),
          automation: press('automation'),
          甲: name('甲'),
          企劃: name('企劃'),
          colleague: () =>
            updateRole(elsewhere, MARKET.project, MARKET.planner, async () => ({
              capabilities: toggled(stored().capabilities ?? [], 'profile'),
            })),
          read: async () => card().follow(await read()),
        },
        fault() {
          const picked = ({
            name,
            capabilities = [],
          }: {
            name: string;
            capabilities?: readonly string[];
          }) => ({
            name,
            members: capabilities.includes('members'),
            automation: capabilities.includes('automation'),
          });
          const all = [last, picked(stored()), picked(card())];
          return new Set(all.map((each) => JSON.stringify(each))).size === 1 || said.length > 0 ? null : all;
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});
