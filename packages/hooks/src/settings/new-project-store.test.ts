/*
 * Tests the store of the new project dialog without rendering it. Two tests send real requests to
 * a practice site, some of which lose their response, and check both the outcome and what the site
 * holds. The last one needs no site and follows only the error line and the tabs.
 */
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { HttpError } from '@velmora/core/http/http-client';
import { newProjectErrorLine, newProjectNext } from '@velmora/core/settings/new-project-dialog';
import { projectEndpoints } from '@velmora/core/settings/new-project-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { createNewProjectStore } from './new-project-store';
import { buildProject, joinToOutcome } from './use-new-project';
import { SEEDED_PROJECTS } from '../../../../practice-site/src/features/people/seeded-projects';

test('a double press creates one project and opens it, and a lost response is not reported as a failure', async () => {
  const { site, http } = await openSite();
  const { getState: dialog } = createNewProjectStore({
    build: (name) => buildProject(http, name),
    join: (id) => joinToOutcome(http, id),
  });
  // A name of spaces counts as empty: the result is null and no request reaches the site.
  dialog().typeName('  ');
  expect(await dialog().buildProject()).toBeNull();
  expect(site.asked).toEqual([]);

  dialog().typeName(' 設計組 ');
  // The site creates the project, and then the connection is gone for long.
  let asked = 0;
  // The first request counts as 1 > 1, which is false, so it keeps its response. The second gives
  // 2 > 1, and from then on responses are lost until `recover`.
  const recover = site.disturb({ picks: () => ++asked > 1, loseResponse: true });
  expect(await dialog().buildProject()).toBeNull();
  // The input keeps its spaces, although the site stores the trimmed name.
  expect(dialog()).toMatchObject({ error: NO_RESPONSE_WORDS, busy: false, name: ' 設計組 ' });
  expect(site.tables.projects.where({ name: '設計組' })).toHaveLength(1);
  recover();
  dialog().typeName('設計二組');
  // Both calls start before either is finished, so the second must return null and not create
  // another project.
  const [outcome, second] = await Promise.all([dialog().buildProject(), dialog().buildProject()]);
  expect([outcome?.kind, outcome?.project.name, second]).toEqual(['built', '設計二組', null]);
  expect(newProjectNext(outcome!)).toEqual({
    kind: 'open',
    path: `/settings/projects/${outcome!.project.id}/profile`,
  });
  expect(site.tables.projects.where({ name: '設計二組' })).toHaveLength(1);
});

test('a project whose owner must agree is not opened, and a join whose response was lost counts', async () => {
  const { site, http } = await openSite({ as: 'new' });
  const outcome = await joinToOutcome(http, SEEDED_PROJECTS.harbour);
  expect(newProjectNext(outcome)).toMatchObject({ kind: 'say', title: '已送出加入「港邊書店」的申請' });
  // Only the first matching response is lost, so a later request can still find out that the join
  // went through.
  site.disturb({ method: 'POST', path: projectEndpoints.askToJoin.path, loseResponse: true, times: 1 });
  expect(newProjectNext(await joinToOutcome(http, SEEDED_PROJECTS.atrium)).kind).toBe('open');
});

test('a failed search is shown until a tab is selected, and again when the next one fails', () => {
  // Neither function is called in this test; they only fill the required parts.
  const { getState: dialog } = createNewProjectStore({ build: Promise.reject, join: Promise.reject });
  const search = { error: new HttpError(500, '', null), errorUpdatedAt: 7 };
  const line = (failed = search) => newProjectErrorLine(dialog().error, failed, dialog().dismissedFailureAt);
  expect([line(), dialog().searchEnabled]).toEqual(['搜尋專案失敗', false]);
  // The 7 is the time of the failure on screen, so selecting a tab dismisses that one failure.
  dialog().pickTab('join', 7);
  dialog().pickTab('build', 7);
  // The failure at 7 stays dismissed, while one at 8 is new and shows again. The search stays
  // enabled after the return to `build`.
  expect([line(), line({ ...search, errorUpdatedAt: 8 }), dialog().searchEnabled]).toEqual([
    '',
    '搜尋專案失敗',
    true,
  ]);
});
