import { QueryClient } from '@tanstack/react-query';
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { HttpError } from '@velmora/core/http/http-client';
import { markOutcomeUnknown } from '@velmora/core/http/request-failures';
import { SETTINGS_UNSAVED } from '@velmora/core/workflow/settings/settings-words';
import { handWorkflowSite } from '@velmora/test-kit/workflow/hand-workflow-site';
import { expect, it } from 'vitest';
import { createWorkflowSettingsForm } from './workflow-settings-form';

async function openForm() {
  const { http, editor, next } = await handWorkflowSite({ nodes: [] });
  const workflow = {
    ...editor.getState().workflow!,
    project: { id: 'p' },
    settings: { timezone: 'Asia/Taipei' },
  };
  const { own, project } = createWorkflowSettingsForm({ http, queryClient: new QueryClient(), workflow });
  return { own: () => own.getState(), project: () => project.getState(), next, workflow };
}

it('applies the edits to the newest settings of the site, and keeps what is typed meanwhile', async () => {
  const { own, next, workflow } = await openForm();
  own().change('timezone', '');
  own().change('run_timeout_seconds', 60);
  const saved = own().save();
  const elsewhere = { timezone: 'Asia/Tokyo', error_workflow_id: 'e' };
  await (await next('GET', '/workflows/w')).answer({ data: { ...workflow, settings: elsewhere } });
  const request = await next('PUT', '/w/settings');
  expect(request.args[1]?.json).toEqual({ run_timeout_seconds: 60, error_workflow_id: 'e' });
  own().change('run_timeout_seconds', 600);
  await request.answer({ data: workflow });
  expect((await saved)?.id).toBe('w');
  expect(own()).toMatchObject({ edits: { run_timeout_seconds: 600 }, saving: false });

  const refusals: [unknown, string][] = [
    [{ message: '比專案的上限長。' }, '比專案的上限長。'],
    [null, SETTINGS_UNSAVED],
  ];
  for (const [body, line] of refusals) {
    const refused = own().save();
    expect(own().error).toBe('');
    await (await next('GET', '/workflows/w')).answer({ data: workflow });
    await (await next('PUT', '/w/settings')).fail(new HttpError(422, '', body));
    expect([await refused, own().error, own().edits]).toEqual([null, line, { run_timeout_seconds: 600 }]);
  }
});

it('saves the settings of the project separately, and keeps the edits if a save fails', async () => {
  const { project, next } = await openForm();
  const held = {
    ...{ runs_per_hour: 100, concurrent_runs: null, run_timeout_seconds: null, node_turn_cap: null },
    ...{ keep_runs_days: 30, default_error_workflow_id: null, error_workflow_choices: [] },
  };
  const save = async () => {
    const saved = project().save();
    await (await next('GET', '/projects/p/settings')).answer({ data: held });
    return { saved, request: await next('PUT', '/projects/p/settings') };
  };
  project().change('runs_per_hour', 50);
  const failed = await save();
  await failed.request.fail(new HttpError(422, '', { message: 'x' }));
  expect(await failed.saved).toBe(false);
  expect(project()).toMatchObject({ error: '專案設定存不起來。', edits: { runs_per_hour: 50 } });

  const lost = await save();
  await lost.request.fail(markOutcomeUnknown(new HttpError(500, '')) as Error);
  expect(await lost.saved).toBe(false);
  expect(project().error).toBe(NO_RESPONSE_WORDS);

  const { saved, request } = await save();
  const { error_workflow_choices: _choices, ...sent } = { ...held, runs_per_hour: 50 };
  expect(request.args[1]?.json).toEqual(sent);
  await request.answer({ data: { ...held, runs_per_hour: 50 } });
  expect(await saved).toBe(true);
  expect(project()).toMatchObject({ error: '', edits: {} });
});
