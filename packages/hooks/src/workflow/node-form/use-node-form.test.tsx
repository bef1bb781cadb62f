/*
 * Renders the hooks of the node form and checks that they pass on changes from the stores and
 * answers from the site. The first test needs no site, only a graph, a settings store and a type
 * lookup that is filled late. The second answers each request by hand, in the order in which the
 * hooks depend on them.
 */
import { namesOnSite } from '@velmora/core/workflow/graph/names-on-site';
import type { NodeType } from '@velmora/core/workflow/node-form/node-type';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { openHook } from '@velmora/test-kit/apps/open-hook';
import { handHttp } from '@velmora/test-kit/hand-http';
import { passTime } from '@velmora/test-kit/pass-time';
import { nodeTypeWith } from '@velmora/test-kit/workflow/node-fields';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { HttpClientContext } from '../../http/http-client-context';
import { createGraphStore } from '../graph/graph-store';
import { createNodeSettingsStore } from './node-settings-store';
import { useFieldPreviews, type FieldPreviews } from './use-field-previews';
import { useNodeSettings } from './use-node-settings';
import { useWorkflowCredentials } from './workflow-credentials';

const mail = nodeTypeWith([{ key: 'to', allowsExpression: true }], 'mail');

it('follows the open node, its edited copy, and node types that are read later', async () => {
  // Empty at first, so the node opens without a type.
  const types = new Map<string, NodeType>();
  const typeOf = (name: string) => types.get(name);
  const graph = createGraphStore({ typeOf });
  graph.getState().setGraph({ nodes: [{ id: 'a', name: '寄信', type: 'mail', position: [0, 0] }] });
  const settings = createNodeSettingsStore({ graph, typeOf });
  const { result } = await openHook(() => useNodeSettings(settings, graph, typeOf));

  settings.getState().open('寄信');
  await expect.poll(() => result.current).toMatchObject({ isOpen: true, isDirty: false, type: null });
  types.set('mail', mail);
  // Filling the map notifies nobody. Redrawing replaces the cards, which makes the hook work out
  // its view again although the graph is the same.
  graph.getState().redraw();
  await expect.poll(() => result.current.type).toBe(mail);
  settings.getState().setValue('to', 'a');
  await expect.poll(() => result.current).toMatchObject({ isDirty: true, values: { to: 'a' } });
});

it('shows the result of an Expression, and no credentials before they were read', async () => {
  const { http, requests } = handHttp();
  // Filled at each render, so the test can poll the newest results of both hooks from outside the
  // component.
  const seen = {} as { previews: FieldPreviews; credentials: ReturnType<typeof useWorkflowCredentials> };
  function Form() {
    // State keeps one `values` object for all renders, because the previews hook memoises by its
    // identity.
    const [values] = useState({ to: '={{ $json.to }}' });
    seen.credentials = useWorkflowCredentials('w');
    seen.previews = useFieldPreviews({
      fields: mail.fields,
      names: namesOnSite(null, { nodes: [] }),
      workflowId: 'w',
      nodeName: '寄信',
      nodeType: 'mail',
      isTrigger: false,
      values,
      pinData: undefined,
      saved: null,
      endedRun: null,
    });
    return null;
  }
  await openApp({
    app: (
      <HttpClientContext value={http}>
        <Form />
      </HttpClientContext>
    ),
  });

  const asked = (path: string) => requests.calls.find(({ args }) => args[0].endsWith(path));
  await expect.poll(() => asked('/credentials')).toBeDefined();
  await asked('/credentials')!.fail();
  // Must be answered before a preview can be requested, because no field is watched while the
  // input is being read.
  await asked('/node-input')!.answer({ data: { items: [{ to: 'lin' }] } });
  await expect.poll(() => seen.previews.hasInput).toBe(true);
  await passTime(300);
  await expect.poll(() => asked('/node-preview')).toBeDefined();
  await asked('/node-preview')!.answer({ data: { values: { to: 'lin' } } });
  await expect.poll(() => seen.previews).toMatchObject({ values: { to: 'lin' }, errors: {}, loading: false });
  // A failed read is reported as such, so it cannot be mistaken for a workflow without
  // credentials, and it does not hold back the previews.
  expect(seen.credentials.state).toBe('failed');
});
