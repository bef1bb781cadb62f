/*
 * Lets a person block somebody, list the people they have blocked and take a block back, with one
 * row for each pair of blocker and blocked. The list reverses the stored rows and drops a blocked
 * person whose own row is gone.
 */
import { blockEndpoints as endpoints } from '@velmora/core/conversation/blocks/person-block-requests';
import { invalid } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { avatarUrlOf } from '../../shared/people';

export const blockRoutes = [
  serve(endpoints.block, ({ person, body }, { tables, time }) => {
    if (body.user_id === person.id) return invalid({ user_id: ['不能封鎖自己。'] });
    if (!tables.people.get(body.user_id)) return invalid({ user_id: ['找不到這位使用者。'] });
    const block = { blocker_id: person.id, blocked_id: body.user_id };
    // Blocking the same person again keeps the first row and its time, and the answer is the same
    // as for a new block.
    if (!tables.person_blocks.find(block)) tables.person_blocks.add({ ...block, created_at: time() });
    return { data: { user_id: body.user_id } };
  }),

  serve(endpoints.list, ({ person }, site) => ({
    data: site.tables.person_blocks
      .where({ blocker_id: person.id })
      .reverse()
      .flatMap((block) => site.tables.people.get(block.blocked_id ?? '') ?? [])
      .map((blocked) => ({ user_id: blocked.id, name: blocked.name, avatarUrl: avatarUrlOf(site, blocked) })),
  })),

  serve(endpoints.unblock, ({ person, params }, { tables }) =>
    tables.person_blocks.removeWhere({ blocker_id: person.id, blocked_id: params.userId }),
  ),
];
