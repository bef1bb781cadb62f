import { workflowEndpoints } from '@velmora/core/workflow/workflow-endpoints';
import { expect, test } from 'vitest';
import { startRemoteSite } from './remote-site';
import { signInOn } from './site-client';

test.for([
  { disturbance: { loseResponse: true }, made: 1 },
  { disturbance: { cut: true }, made: 0 },
])('with $disturbance, a request fails once and is not sent again', async ({ disturbance, made }) => {
  const site = await startRemoteSite();
  const { http } = await signInOn(site, 'lin');
  const { method, path } = workflowEndpoints.create;
  // This does not use `call`, which would repeat the request by itself.
  const make = (name: string) => http.json(path, { method, json: { name } });
  // Chromium repeats a request by itself if it gets no response on a connection that was used before. The site must
  // prevent that, so there is a request before the one that fails.
  await make('first');
  await site.disturb({ method, path, ...disturbance, times: 1 });
  await expect(make('second')).rejects.toThrow(TypeError);
  expect(await site.tables.workflows.where({ name: 'second' })).toHaveLength(made);
  await expect.poll(() => site.askedFor(workflowEndpoints.create)).toHaveLength(1 + made);
});
