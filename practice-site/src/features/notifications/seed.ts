/*
 * Plants three notifications for `lin`, two unread and one read, so that the unread count starts
 * at 2.
 */
import type { Seed } from '../../kit/feature';

export const notificationsSeed: Seed = {
  plant({ tables, ago }) {
    tables.notifications.put({
      id: 'n1',
      personId: 'lin',
      read: false,
      icon: 'bell',
      title: '陳柏翰提到了你',
      body: '木作的報價單已經放進專案文件，請看一下第三頁。',
      createdAt: ago(12),
      go: { app: 'link', path: '/document' },
    });
    tables.notifications.put({
      id: 'n2',
      personId: 'lin',
      read: true,
      icon: 'calendar',
      title: '明天的會議改到下午兩點',
      body: '地點不變，仍在二樓會議室。',
      createdAt: ago(60 * 26),
      go: { app: 'calendar' },
    });
    // Planted last although its 300 lies between the 12 and the 1560 of the others: the list route
    // sorts by createdAt, so planting order does not decide what comes first.
    tables.notifications.put({
      id: 'n3',
      personId: 'lin',
      read: false,
      icon: 'workflow',
      title: '每週進度整理好了',
      body: '工作流「週報」剛剛跑完。',
      createdAt: ago(60 * 5),
      go: { app: 'link', path: '/workflow' },
    });
  },
};
