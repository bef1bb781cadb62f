/*
 * Checks that `parsePageReach` reduces a value to its known fields in a fixed order, and that it
 * rejects the whole value if one part is broken.
 */
import { expect, test } from 'vitest';
import { parsePageReach } from './page-reach';

const whole = {
  people: [{ id: 'lin', name: '林怡君' }],
  projects: [{ id: 'p', name: '中庭改造' }],
  trees: [{ root_id: 'r', group: 'private', project_id: null }],
  share_roots: [{ id: 's', word: 'edit', can_delete: true }],
};

test('only the known fields are kept, always in the same order', () => {
  const more = { ...whole, trees: [{ ...whole.trees[0], colour: 'red' }], version: 2 };
  // Compared as text because `toEqual` ignores the order of keys. The input starts with `people`,
  // the result with `share_roots`.
  expect(JSON.stringify(parsePageReach(more))).toBe(
    JSON.stringify({
      share_roots: whole.share_roots,
      trees: whole.trees,
      projects: whole.projects,
      people: whole.people,
    }),
  );
  // Anything but `true` counts as no right to delete, and does not make the value broken.
  for (const can_delete of [1, 'true', undefined]) {
    const share_roots = [{ id: 's', word: 'view', can_delete }];
    expect(parsePageReach({ ...whole, share_roots })!.share_roots[0]!.can_delete).toBe(false);
  }
});

test('one broken part makes the whole value null', () => {
  const { people: _people, ...noPeople } = whole;
  // A missing `project_id` is wrong although null is allowed.
  const wrong = [
    null,
    undefined,
    noPeople,
    { ...whole, projects: {} },
    { ...whole, people: [...whole.people, { id: 'x' }] },
    { ...whole, share_roots: [{ id: 's', word: 'owner', can_delete: true }] },
    { ...whole, trees: [{ root_id: 'r', group: 'private' }] },
    { ...whole, trees: [{ root_id: 'r', group: 'team', project_id: null }] },
  ];
  // The value is on both sides so that a failure shows which one was accepted.
  for (const value of wrong) expect([value, parsePageReach(value)]).toEqual([value, null]);
});
