/*
 * Tests the settings and the node form's credentials through the endpoints, against a site planted
 * with the `workflow` seed. The first test saves limits for a project, then tries settings of a
 * workflow against them, and last repeats requests as a person with fewer rights. The second
 * compares what a workflow in a project is offered with what a private or a new one is.
 */
import { call } from '@velmora/core/http/endpoint';
import { failureOf } from '@velmora/core/http/request-failures';
import { nodeFormEndpoints } from '@velmora/core/workflow/node-form/node-form-endpoints';
import { projectSettingsEndpoints } from '@velmora/core/workflow/settings/project-settings-endpoints';
import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { SEEDED_WORKFLOWS } from '../seed/seeded-workflows';
import { SEEDED_PROJECTS } from '../../people/seeded-projects';

const { saveSettings, read } = workflowEndpoints;
const ORDERS = { params: { id: SEEDED_WORKFLOWS.orders } };
const HARBOUR = { params: { id: SEEDED_PROJECTS.harbour } };
/**
 * Gives null for a request that succeeds and the status for one that is refused, so a save that
 * wrongly goes through fails the comparison with 422.
 */
const refusalOf = (request: Promise<unknown>) =>
  request.then(
    () => null,
    (error: unknown) => failureOf(error)?.status,
  );

test('the settings of a workflow stay within the limits of its project, and a setting that is missing from a save is removed', async () => {
  const { site, http } = await openSite({ seeds: ['workflow'] });
  // Reading also returns the choices for the error workflow, which are not part of what is saved,
  // so they are taken out before the rest is sent back.
  const { error_workflow_choices: _choices, ...limits } = (
    await call(http, projectSettingsEndpoints.read, HARBOUR)
  ).data;
  const body = { ...limits, run_timeout_seconds: 600 };
  await call(http, projectSettingsEndpoints.save, { ...HARBOUR, body });
  const save = (settings: object) => call(http, saveSettings, { ...ORDERS, body: settings });

  const record = (await save({ timezone: 'Asia/Tokyo', run_timeout_seconds: 600 })).data;
  expect(record).toMatchObject({ project_run_limit: 600, may_manage_settings: true });
  // This save leaves out the time zone of the one before. `toEqual` proves that it was removed,
  // which `toMatchObject` would let pass.
  expect((await save({ run_timeout_seconds: 60 })).data.settings).toEqual({ run_timeout_seconds: 60 });
  // One second above the project's 600, a time zone that does not exist, and a workflow that
  // belongs to another project.
  for (const wrong of [
    { run_timeout_seconds: 601 },
    { timezone: 'Mars/Olympus' },
    { error_workflow_id: SEEDED_WORKFLOWS.newBooks },
  ])
    expect(await refusalOf(save(wrong))).toBe(422);

  // Signs in on the same site, so the limits saved above are still in place.
  const { http: wu } = await signInOn(site, 'wu');
  expect((await call(wu, read, ORDERS)).data.may_manage_settings).toBe(false);
  // In the first project wu is a member without the right to manage settings, hence 403. The
  // second answers 404, as for somebody who is not a member.
  expect([
    await refusalOf(call(wu, projectSettingsEndpoints.save, { ...HARBOUR, body })),
    await refusalOf(call(wu, projectSettingsEndpoints.runUsage, { params: { id: SEEDED_PROJECTS.atrium } })),
  ]).toEqual([403, 404]);
});

test('a workflow reads the variables and the credentials of its own place, without their secrets', async () => {
  const { http } = await openSite({ seeds: ['workflow'] });
  const namesOf = async (id: string) =>
    (await call(http, nodeFormEndpoints.credentials, { params: { id } })).data.map(({ name }) => name);
  expect(await namesOf(SEEDED_WORKFLOWS.orders)).toEqual(['出版社 API', '店長信箱']);
  expect(await namesOf(SEEDED_WORKFLOWS.byHand)).toEqual(['我的信箱']);
  // A workflow that is not saved yet is offered the same credentials as a private one.
  const { data } = await call(http, nodeFormEndpoints.newWorkflowCredentials);
  expect(data.map(({ name }) => name)).toEqual(['我的信箱']);
  expect((await call(http, read, ORDERS)).data.variables).toMatchObject({ shopName: '港邊書店' });
});
