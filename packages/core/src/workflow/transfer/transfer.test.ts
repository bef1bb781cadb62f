/*
 * Checks what a workflow keeps, loses and gets back when it is exported as text and imported
 * again. The tests build small graphs from one mail node type and two credentials, pass them
 * through the export, the import plan or both, and compare the resulting nodes and summary. They
 * share just these constants and change none of them, so their order does not matter.
 */
import { LongNumber } from '../../json/long-number';
import { nodeTypeWith } from '@velmora/test-kit/workflow/node-fields';
import { expect, it } from 'vitest';
import type { GraphNode, WorkflowGraph } from '../graph/workflow-graph';
import type { NodeTypeLookup } from '../node-form/node-type';
import { credentialsToNames, exportGraph, fileNameFor } from './export-graph';
import { emptyCredentialsText, planImport, readImport } from './import-plan';

/**
 * The key `value` is plain text at the top level but a password inside `servers`, so secrets must
 * be found by the place of a field and not by its key alone. The password may also be stored under
 * `pass`.
 */
const mail = nodeTypeWith(
  [
    { key: 'account', kind: 'credential' },
    { key: 'password', kind: 'password', allowsExpression: true, n8nKeys: ['pass'] },
    { key: 'value', kind: 'text' },
    {
      key: 'servers',
      kind: 'collection',
      fields: [{ key: 'name' }, { key: 'value', kind: 'password', allowsExpression: true }],
    },
  ],
  'mail',
);
const typeOf: NodeTypeLookup = (name) => (name === 'mail' ? mail : undefined);
/**
 * Both have the same name, so only the type tells them apart.
 */
const credentials = [
  { id: '7', name: '公司帳號', type: 'mail' },
  { id: '8', name: '公司帳號', type: 'shop' },
];
/**
 * The id equals the name unless a test overrides it, which is how duplicate ids are made below.
 */
const node = (name: string, more: Partial<GraphNode> = {}): GraphNode => ({
  id: name,
  name,
  type: 'mail',
  typeVersion: 1,
  position: [0, 0],
  ...more,
});
const graphOf = (...nodes: GraphNode[]): WorkflowGraph => ({ nodes, connections: {} });

it('exports credentials by their names and without passwords, but leaves a node of an unknown type as it is', () => {
  const unknown = node('舊的', { type: 'gone', parameters: { account: 7, password: 'x' } });
  // The account is the number 7 while the credential's id is the text '7', so the lookup has to
  // convert it. The password is a `LongNumber` object, to show that a secret need not be a string
  // to be removed.
  const { nodes } = credentialsToNames(
    graphOf(
      node('寄信', {
        parameters: {
          account: 7,
          password: new LongNumber('4000123412341234567'),
          pass: '=secret',
          value: 'kept',
          servers: { values: [{ name: 'a', value: 'secret' }, { value: '={{ $vars.key }}' }] },
        },
      }),
      node('沒有權限', { parameters: { account: '99', password: '={{ $vars.key }}' } }),
      unknown,
    ),
    { typeOf, credentials },
  );
  // `=secret` is dropped although it starts like an expression, while `={{ $vars.key }}` stays.
  // Account '99' matches no credential, so its id goes and no name takes its place.
  expect(nodes).toEqual([
    node('寄信', {
      parameters: { value: 'kept', servers: { values: [{ name: 'a' }, { value: '={{ $vars.key }}' }] } },
      credentials: { account: { name: '公司帳號', type: 'mail' } },
    }),
    node('沒有權限', { parameters: { password: '={{ $vars.key }}' } }),
    unknown,
  ]);
});

it('the file name contains the name of the workflow and the date', () => {
  // Months count from 0, so 4 is May. The date is built and read in local time, so the late hour
  // does not move the day.
  const at = new Date(2024, 4, 3, 23);
  const names = ['出貨通知', '- a/b: ', '///', '', '字'.repeat(200)].map((name) => fileNameFor(name, at));
  // `- a/b: ` becomes `- a-b- `, is trimmed, and then loses its outer hyphens, which leaves the
  // space in front. `///` turns into hyphens alone and ends up empty, hence `workflow`. The long
  // name takes 75 × 3 bytes in UTF-8 plus 16 for date and extension, 241 in total.
  expect(names).toEqual([
    '出貨通知-2024-05-03.json',
    ' a-b-2024-05-03.json',
    'workflow-2024-05-03.json',
    'workflow-2024-05-03.json',
    `${'字'.repeat(75)}-2024-05-03.json`,
  ]);
});

it('finds the credentials of a file by their type and name, and does not guess', () => {
  const wants = (type: string | undefined, parameters = {}) =>
    planImport(
      graphOf(node('寄信', { parameters, credentials: { account: { name: '公司帳號', type }, other: {} } })),
      { typeOf, credentials },
      null,
    );
  const idIn = ({ graph }: ReturnType<typeof wants>) => graph.nodes[0]!.parameters!.account;
  // Without a type, the name alone decides and the last match wins, which is '8'. A type that no
  // credential has gives no match, even though the name fits.
  expect(['mail', undefined, 'chat'].map((type) => idIn(wants(type)))).toEqual(['7', '8', undefined]);
  expect(wants('chat').summary).toMatchObject({
    knownTypes: ['mail'],
    matchedCredentials: [],
    emptyCredentials: [{ node: '寄信', wanted: '公司帳號' }],
  });
  // A file from somebody else cannot hide which node gets a credential.
  expect(emptyCredentialsText([{ node: '寄\u202E信', wanted: '' }])).toBe('寄[U+202E]信');

  // The id from another site could belong to a different credential here.
  const foreign = node('寄信', { parameters: { account: '7', value: 'a' } });
  // The account '7' exists here too, but an id made of digits is not accepted as a match. It is
  // removed and reported with an empty `wanted`, so the text shows the node's name without
  // brackets.
  const plan = planImport(graphOf(foreign, node('舊的', { type: 'gone' })), { typeOf, credentials }, null);
  expect(plan.graph.nodes[0]).toEqual(node('寄信', { parameters: { value: 'a' } }));
  expect([plan.summary.unknownTypes, emptyCredentialsText(plan.summary.emptyCredentials)]).toEqual([
    ['gone'],
    '寄信',
  ]);
});

it('copied nodes keep their credentials, which they name by id', () => {
  // This id is not made of digits alone, so it may be matched directly, without a name in the
  // file.
  const own = [{ id: '5b0c9e1a-77aa-4c1e-9a53-0f6f4b1f2c3d', name: '門市信箱', type: 'mail' }];
  const copied = node('寄信', { parameters: { account: own[0]!.id } });
  const plan = planImport(graphOf(copied), { typeOf, credentials: own }, null);
  expect(plan.graph.nodes).toEqual([copied]);
  expect(plan.summary.matchedCredentials).toEqual([{ node: '寄信', credential: '門市信箱' }]);
});

it('puts the passwords back that an export has left out, but sends none of them somewhere else', () => {
  const web = {
    ...nodeTypeWith([{ key: 'path' }, { key: 'secret', kind: 'password' }], 'web'),
    group: 'trigger',
  };
  const ownTypeOf: NodeTypeLookup = (name) => (name === 'web' ? web : typeOf(name));
  const servers = [{ name: 'a', value: 'hidden' }, { value: '={{ $vars.key }}' }];
  // The web node has a second secret inside `options`, and the mail node names an account '9' that
  // is not among the credentials. The export drops that id without leaving a name, so only the
  // open graph can give it back.
  const open = graphOf(
    node('收訂單', {
      type: 'web',
      parameters: { path: 'orders', secret: 's1', options: { secret: 's2', a: 1 } },
    }),
    node('寄信', { parameters: { account: '9', password: 'p', value: 'to a', servers } }),
    node('沒有密碼', { parameters: { value: 'x' } }),
  );
  const parts = { typeOf: ownTypeOf, credentials };
  const exported = JSON.parse(exportGraph(open, parts)) as WorkflowGraph;
  // The `p` is searched with its quotes, because the bare letter also occurs in keys such as
  // `parameters`.
  expect(JSON.stringify(exported)).not.toMatch(/s1|s2|hidden|"p"/);
  const back = planImport(exported, parts, open);
  expect(back.graph).toEqual(open);
  expect(back.summary).toMatchObject({ emptyCredentials: [], withoutPassword: [] });

  // The web node gets another path and another option, and still receives both of its secrets from
  // the open graph. For the mail node, a changed `value` is enough to withhold the account, the
  // password and the server's secret.
  const changed = { path: 'other', options: { a: 2 } };
  const edited = planImport(
    graphOf(
      { ...exported.nodes[0]!, parameters: changed },
      { ...exported.nodes[1]!, parameters: { ...exported.nodes[1]!.parameters, value: 'to b' } },
      exported.nodes[2]!,
      node('新的', { type: 'web' }),
    ),
    parts,
    open,
  );
  expect(edited.graph.nodes.map(({ parameters }) => parameters)).toEqual([
    { path: 'other', secret: 's1', options: { secret: 's2', a: 2 } },
    { value: 'to b', servers: [{ name: 'a' }, { value: '={{ $vars.key }}' }] },
    { value: 'x' },
    undefined,
  ]);
  // `沒有密碼` is not listed, because its node in the open graph held no secret. `新的` has no
  // counterpart there, so its empty password field counts.
  expect(edited.summary.withoutPassword).toEqual(['寄信', '新的']);
  // With no graph to compare, each node is judged by its form. That adds `沒有密碼`, whose password
  // field is empty.
  expect(planImport(exported, parts, null).summary.withoutPassword).toEqual(['收訂單', '寄信', '沒有密碼']);
});

it('can import what it has exported, even from a workflow that was written by hand', () => {
  // The cast is needed because the types forbid these values: a null position, an output that is
  // no list, and a text in place of a list of outputs.
  const byHand = {
    nodes: [node('開始'), { ...node('沒有位置'), position: null }],
    connections: {
      開始: {
        main: [[{ node: '沒有位置', type: 'main', index: '0' }, { node: '刪掉的' }], 'x'],
        notes: '以後再接',
      },
      刪掉的: { main: [] },
    },
  } as unknown as WorkflowGraph;
  const text = exportGraph(byHand, { typeOf, credentials });
  const own = { typeOf, credentials, newWorkflowCredentials: credentials, openGraph: byHand };
  const { why, asNew } = readImport(text, own);
  // The output 'x' becomes null instead of vanishing, so that later outputs would keep their
  // positions. The export lets the index '0' through as text, and it is a number after the import.
  expect([why, asNew?.graph.connections]).toEqual([
    '',
    { 開始: { main: [[{ node: '沒有位置', type: 'main', index: 0 }], null] } },
  ]);
});

it('gives each node of a file its own id, even if a node was copied by hand', () => {
  // The three nodes share one id, and one of them has an unknown type, so nodes that the plan
  // otherwise leaves alone must be covered too.
  const copied = graphOf(node('甲'), node('乙', { id: '甲', type: 'gone' }), node('丙', { id: '甲' }));
  const ids = planImport(copied, { typeOf, credentials }, null).graph.nodes.map(({ id }) => id);
  // The first node keeps the id, and the later ones receive new ones.
  expect([ids[0], new Set(ids.map(String)).size]).toEqual(['甲', 3]);
});

it('offers no import until the credentials are loaded, nor for a text that is not a workflow', () => {
  const text = exportGraph(graphOf(node('寄信')), { typeOf, credentials });
  const read = (given: string, own = credentials) =>
    readImport(given, { typeOf, credentials: own, newWorkflowCredentials: undefined, openGraph: graphOf() });
  // The two plans depend on separate credential lists: here the one for a new workflow is
  // undefined, so `asNew` alone is null.
  expect(read(text)).toMatchObject({ why: '', intoOpen: { summary: { nodeCount: 1 } }, asNew: null });
  // A blank text gives no reason, unlike `{}`, which is read and refused.
  expect([read(' ').why, read('{}').why]).toEqual(['', '這個檔案沒有 nodes，看起來不是工作流。']);
});
