/*
 * Tests the profile form, the project code, leaving and deleting against a practice site. The
 * forms use the real saves and the leave store works with a real transfer store, so each test
 * follows an action from the form to the tables of the site and back. Held requests show what
 * happens to text typed during a save, and disturbed ones show how lost responses and failures are
 * reported.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import { HttpError } from '@velmora/core/http/http-client';
import { memberEndpoints } from '@velmora/core/settings/project/members/member-requests';
import {
  deleteNameMatches,
  projectCodeOf,
  projectProfileFormOf,
  projectProfileMaySave,
} from '@velmora/core/settings/project/profile/profile-form';
import {
  deleteProject,
  profileEndpoints,
  type ProjectProfile,
  readProjectProfile,
} from '@velmora/core/settings/project/profile/profile-requests';
import { isProjectGone, projectDetailBody } from '@velmora/core/settings/project/profile/project-gone';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { MARKET } from '../../../../../../practice-site/src/features/projects/seed';
import { createInlineFormStore } from '../../../form/inline-form-store';
import { createWorkspaceQueryClient } from '../../../platform/workspace-query-client';
import { createHandOverStore } from '../members/hand-over-store';
import { memberRequestsOver } from '../members/member-requests-over';
import { createLeaveStore } from './leave-store';
import { createProjectProfileSaves } from './profile-query';
import { createDeletionQuestion } from '../../deletion-question';

const projectId = MARKET.project;

/**
 * Each call creates its own cache and form, so two forms behave like two windows that know nothing
 * of each other's saves.
 */
async function openForm(http: HttpClient) {
  const saves = createProjectProfileSaves({ http, cache: createWorkspaceQueryClient(), projectId });
  const { getState: now } = createInlineFormStore({
    formOf: projectProfileFormOf,
    first: await readProjectProfile(http, projectId),
  });
  const edit = (change: object) => now().edit({ ...now().form!, ...change });
  return { now, edit, saves, save: () => now().save(saves.saveProfile) };
}

test('a save keeps the name and the domain that another window has changed', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const [form, other] = [await openForm(http), await openForm(http)];
  const kept = () => site.tables.projects.get(projectId)!;
  // A domain of blanks is trimmed to an empty text and sent as `null`, which removes it.
  other.edit({ emailDomain: '  ' });
  await other.save();
  expect(kept().emailDomain).toBeNull();

  // Only the name differs from the opened profile, so the request carries no domain. The domain
  // that the other window has removed therefore stays removed, and the blanks around the name are
  // trimmed.
  form.edit({ name: ' 假日市集 ' });
  const held = site.hold(profileEndpoints.change);
  const saving = form.save();
  await held.arrived();
  form.edit({ emailDomain: 'fair.example' });
  held.release();
  await saving;
  expect([kept().name, kept().emailDomain]).toEqual(['假日市集', null]);
  // What was typed during the save is kept and sent with the next one.
  expect(form.now()).toMatchObject({ form: { emailDomain: 'fair.example' }, saved: false });
  await form.save();
  expect(kept().emailDomain).toBe('fair.example');
  // This form was opened with the old name and has not read the new one. Because only the domain
  // is sent, the new name survives, and the form takes it over from the response.
  other.edit({ emailDomain: 'stall.example' });
  await other.save();
  expect([kept().name, other.now().form?.name]).toEqual(['假日市集', '假日市集']);

  // The name was typed on during the save, but not the domain, which therefore follows the other window.
  form.edit({ name: '假日' });
  const heldAgain = site.hold(profileEndpoints.change);
  const savingAgain = form.save();
  await heldAgain.arrived();
  form.edit({ name: '假日市集' });
  heldAgain.release();
  await savingAgain;
  await form.save();
  expect([kept().name, kept().emailDomain]).toEqual(['假日市集', 'stall.example']);

  form.edit({ emailDomain: 'market.example' });
  // The domain is saved but the response is lost. The form must report success without an error.
  site.disturb({ method: 'PATCH', path: profileEndpoints.change.path, loseResponse: true, times: 1 });
  expect(await form.save()).toBe(true);
  expect([kept().emailDomain, form.now().error]).toEqual(['market.example', '']);
  form.edit({ name: '夜市' });
  // Here the site answers with a failure and saves nothing, so the form reports it and the old
  // name stays on the site.
  site.disturb({ method: 'PATCH', path: profileEndpoints.change.path, answer: { status: 500 }, times: 1 });
  expect(await form.save()).toBe(false);
  expect([kept().name, form.now().error]).toEqual(['假日市集', '儲存失敗']);
  expect([projectProfileMaySave(true, { name: ' ' }), projectProfileMaySave(true, null)]).toEqual([
    false,
    false,
  ]);
});

test('if a code is refused, the typed text stays and the rule is shown', async () => {
  const { http } = await openSite({ seeds: ['projects'] });
  const { saves } = await openForm(http);
  const { getState: code } = createInlineFormStore({
    formOf: projectCodeOf,
    first: { project_code: 'market' } as ProjectProfile,
  });
  // Two characters are below the lower limit of 5, so the site refuses the code. The typed text
  // must stay, so that the person can correct it.
  code().edit('市集');
  expect(await code().save(saves.saveCode)).toBe(false);
  expect(code()).toMatchObject({ form: '市集', error: expect.stringContaining('5 到 15 個字') });
  // `saveCode` trims the text before sending, and the form then shows the trimmed code from the
  // response.
  code().edit(' weekend-market ');
  await code().save(saves.saveCode);
  expect(code()).toMatchObject({ form: 'weekend-market', saved: true });
});

/**
 * Both stores share the same requests, and the leave store receives the real transfer store, so a
 * refusal in one can open the other.
 */
function openLeave(http: HttpClient) {
  const requests = memberRequestsOver(http);
  const handOver = createHandOverStore({ requests, projectId, onRefusedLate() {} });
  return { leave: createLeaveStore({ requests, projectId, handOver }).getState, handOver: handOver.getState };
}

test('leaving shows a simple question, or first transfers what the person owns', async () => {
  const { site, http } = await openSite({ as: 'wu', seeds: ['projects'] });
  const { leave, handOver } = openLeave(http);
  await leave().openLeave('wu');
  expect([leave().confirming, leave().busy]).toEqual([true, false]);
  // Without an account id, `leave` stops with a message before it sends a request.
  expect(await leave().leave(null)).toBe(false);
  expect(leave().error).toBe('找不到你的帳號資料，請重新整理頁面再試一次。');

  const skill = site.tables.agentSkills.all()[0]!;
  // The skill changes hands after the question was opened, so only the refusal of the removal
  // reveals it. The question then closes and the transfer opens.
  site.tables.agentSkills.patch(skill.id, { ownerId: 'wu' });
  expect(await leave().leave('wu')).toBe(false);
  expect([leave().confirming, handOver().handingOver?.ownedWork[0]?.label]).toEqual([false, '技能']);
  handOver().close();
  // Now the skill is found before anything is sent, so the transfer opens at once and the simple
  // question is not shown.
  await leave().openLeave('wu');
  expect([leave().confirming, handOver().handingOver?.mode]).toEqual([false, 'leave']);
  handOver().close();

  // With the skill back at its former owner nothing is left to transfer, and leaving succeeds even
  // though the response is lost.
  site.tables.agentSkills.patch(skill.id, { ownerId: 'chen' });
  await leave().openLeave('wu');
  site.disturb({ method: 'DELETE', path: memberEndpoints.remove.path, loseResponse: true, times: 1 });
  expect(await leave().leave('wu')).toBe(true);
  // Turns the expected failure into a value, so that both helpers can judge the same error.
  const error: unknown = await readProjectProfile(http, projectId).catch((failure: unknown) => failure);
  expect([isProjectGone(error), projectDetailBody({ error })]).toEqual([true, 'gone']);
});

test('a project can only be deleted by its last member, who must type its exact name', async () => {
  const { site, http } = await openSite({ seeds: ['projects'] });
  const { getState: question } = createDeletionQuestion({
    matches: deleteNameMatches,
    remove: () => deleteProject(http, projectId),
    failed: '',
  });
  question().openDelete();
  // The blank at the end makes the name differ. `confirm` must stop here without sending anything,
  // which the empty `site.asked` shows.
  question().type('週末市集 ');
  expect(await question().confirm('週末市集')).toBe(false);
  expect(site.asked).toEqual([]);
  // The name matches now, so the request is sent, but the site refuses because the project still
  // has other members. The question stays open with the reason.
  question().type('週末市集');
  expect(await question().confirm('週末市集')).toBe(false);
  expect(question()).toMatchObject({ open: true, busy: false, error: expect.stringContaining('擁有者') });

  for (const personId of ['chen', 'wu']) site.tables.projectMembers.removeWhere({ projectId, personId });
  site.disturb({ method: 'DELETE', path: profileEndpoints.remove.path, loseResponse: true, times: 1 });
  expect(await question().confirm('週末市集')).toBe(true);
  expect(site.tables.projects.get(projectId)?.deletedAt).toBeDefined();
});

test('a project page that was read stays visible after a later failure', () => {
  // The same error gives two results: with data the tabs stay, and without data the page counts as
  // failed. With neither data nor an error it is still loading.
  const error = new HttpError(503, '', null);
  expect([
    projectDetailBody({ data: {}, error }),
    projectDetailBody({ error }),
    projectDetailBody({ error: null }),
  ]).toEqual(['tabs', 'failed', 'loading']);
});
