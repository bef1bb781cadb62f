/*
 * Holds the rows for people, projects, memberships, owner roles and invitations, and plants them
 * table by table. The rows refer to each other by fixed ids, so an id changed in one list must
 * change in the others.
 */
import type { Seed } from '../../kit/feature';
import { personRow } from '../../shared/people';
import { SEEDED_PROJECTS } from './seeded-projects';

const PEOPLE = [
  personRow('lin', '林怡君', {
    picture: 'lin.svg',
    currentProjectId: SEEDED_PROJECTS.atrium,
    isSuperAdmin: true,
  }),
  personRow('chen', '陳柏翰', { picture: 'chen.svg', currentProjectId: SEEDED_PROJECTS.atrium }),
  personRow('wu', '吳思穎', {
    currentProjectId: SEEDED_PROJECTS.harbour,
    levelLabel: '免費版',
    levelIsPaid: false,
  }),
  personRow('new', '新來的人（還沒有專案）', { email: 'new@atrium.example' }),
  personRow('mail', '電子郵件未驗證的人', { emailVerified: false }),
  personRow('phone', '手機未驗證的人', {
    phone: null,
    phoneVerificationRequired: true,
    currentProjectId: SEEDED_PROJECTS.atrium,
  }),
];

/**
 * Joining at once is measured against emailDomain: `new`, with an address at atrium.example,
 * matches the first project, while null in the second matches nobody.
 */
const PROJECTS = [
  { id: SEEDED_PROJECTS.atrium, name: '中庭改造', emailDomain: 'atrium.example' },
  { id: SEEDED_PROJECTS.harbour, name: '港邊書店', emailDomain: null },
];

/**
 * `lin` belongs to both projects and `new` to neither, which keeps one person at hand who has no
 * project.
 */
const MEMBERS = [
  { id: 'm1', projectId: SEEDED_PROJECTS.atrium, personId: 'lin' },
  { id: 'm2', projectId: SEEDED_PROJECTS.atrium, personId: 'chen' },
  { id: 'm3', projectId: SEEDED_PROJECTS.harbour, personId: 'lin' },
  { id: 'm4', projectId: SEEDED_PROJECTS.harbour, personId: 'wu' },
  { id: 'm5', projectId: SEEDED_PROJECTS.atrium, personId: 'phone' },
  { id: 'm6', projectId: SEEDED_PROJECTS.harbour, personId: 'mail' },
];

/**
 * Made from PROJECTS, so a further project gets its owner role by itself, but the membership of
 * `lin` in it has to be added to MEMBERS by hand.
 */
const OWNER_ROLES = PROJECTS.map(({ id }) => ({
  id: `${id}-owner`,
  projectId: id,
  name: '擁有者',
  personIds: ['lin'],
  isOwnerRole: true,
}));

/**
 * These name an email address and no person id, so the address of `new` must stay the same here
 * and in PEOPLE.
 */
const INVITATIONS = [
  { id: 'i1', projectId: SEEDED_PROJECTS.harbour, email: 'chen@velmora.example', invitedByName: '吳思穎' },
  { id: 'i2', projectId: SEEDED_PROJECTS.harbour, email: 'new@atrium.example', invitedByName: '吳思穎' },
];

/**
 * Three colleagues, two projects, and people who have no project yet or did not verify their email or phone. Every site
 * has them.
 */
export const peopleSeed: Seed = {
  plant({ tables, ago }) {
    for (const row of PEOPLE) tables.people.put(row);
    for (const row of PROJECTS) tables.projects.put(row);
    for (const row of MEMBERS) tables.projectMembers.put(row);
    for (const row of OWNER_ROLES) tables.projectRoles.put(row);
    // ago is at hand only while planting, so createdAt is added here, on a copy that leaves
    // INVITATIONS as it is.
    for (const row of INVITATIONS) tables.projectInvitations.put({ ...row, createdAt: ago(60) });
  },
};
