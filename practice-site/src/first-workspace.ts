/*
 * Builds example rows as plain data, without touching a table. The lists refer to one another only
 * through id strings: memberships, invitations and notifications name a person by id, and the
 * first two a project too. Renaming an id therefore means changing it in each list.
 */
import type { PersonRow, SiteData } from './tables';

export function person(id: string, name: string, more: Partial<PersonRow> = {}): PersonRow {
  return {
    id,
    name,
    email: `${id}@velmora.example`,
    picture: null,
    isSuperAdmin: false,
    levelLabel: '專業版',
    levelIsPaid: true,
    capabilities: [],
    features: [],
    currentProjectId: null,
    emailVerified: true,
    phone: '+886912345678',
    phoneVerificationRequired: false,
    ...more,
  };
}

/** The small living workspace that a newcomer finds: three colleagues, two projects, and people still on their way in. */
export function firstWorkspace(now = Date.now()): SiteData {
  // Times count back from now, so a fixed now gives the same rows on each call. For example,
  // ago(60 * 26) lies 26 hours back.
  const ago = (minutes: number) => new Date(now - minutes * 60_000).toISOString();
  // Some rows differ on purpose: new has an invitation but no membership, and mail is a member of
  // harbour without a current project. Notifications are not sorted by time: 12 minutes, 26 hours,
  // then 5 hours.
  return {
    people: [
      person('lin', '林怡君', { picture: 'lin.svg', currentProjectId: 'atrium', isSuperAdmin: true }),
      person('chen', '陳柏翰', { picture: 'chen.svg', currentProjectId: 'atrium' }),
      person('wu', '吳思穎', { currentProjectId: 'harbour', levelLabel: '免費版', levelIsPaid: false }),
      person('new', '新來的人（還沒有專案）', { email: 'new@atrium.example' }),
      person('mail', '電子郵件未驗證的人', { emailVerified: false }),
      person('phone', '手機未驗證的人', {
        phone: null,
        phoneVerificationRequired: true,
        currentProjectId: 'atrium',
      }),
    ],
    projects: [
      { id: 'atrium', name: '中庭改造', emailDomain: 'atrium.example' },
      { id: 'harbour', name: '港邊書店', emailDomain: null },
    ],
    projectMembers: [
      { id: 'm1', projectId: 'atrium', personId: 'lin' },
      { id: 'm2', projectId: 'atrium', personId: 'chen' },
      { id: 'm3', projectId: 'harbour', personId: 'lin' },
      { id: 'm4', projectId: 'harbour', personId: 'wu' },
      { id: 'm5', projectId: 'atrium', personId: 'phone' },
      { id: 'm6', projectId: 'harbour', personId: 'mail' },
    ],
    projectInvitations: [
      { id: 'i1', projectId: 'harbour', personId: 'chen', invitedByName: '吳思穎' },
      { id: 'i2', projectId: 'harbour', personId: 'new', invitedByName: '吳思穎' },
    ],
    notifications: [
      {
        id: 'n1',
        personId: 'lin',
        read: false,
        icon: 'bell',
        title: '陳柏翰提到了你',
        body: '木作的報價單已經放進專案文件，請看一下第三頁。',
        createdAt: ago(12),
        go: { app: 'link', path: '/document' },
      },
      {
        id: 'n2',
        personId: 'lin',
        read: true,
        icon: 'calendar',
        title: '明天的會議改到下午兩點',
        body: '地點不變，仍在二樓會議室。',
        createdAt: ago(60 * 26),
        go: { app: 'calendar' },
      },
      {
        id: 'n3',
        personId: 'lin',
        read: false,
        icon: 'workflow',
        title: '每週進度整理好了',
        body: '工作流「週報」剛剛跑完。',
        createdAt: ago(60 * 5),
        go: { app: 'link', path: '/workflow' },
      },
    ],
  };
}
