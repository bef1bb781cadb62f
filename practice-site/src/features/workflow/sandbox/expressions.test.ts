/*
 * Runs Expressions and hostile code through the real sandbox, with its worker thread and QuickJS.
 * One sandbox and one scope serve both groups; the thread starts with the first task and stays
 * until an error or time limit ends it. The first group goes through `workOut`, which collects the
 * tasks and puts their results back into the values. The second calls `sandbox.run` directly, to
 * see what code can reach and how it is stopped.
 */
import { afterAll, describe, expect, test } from 'vitest';
import { createBackground } from '../../../kit/background';
import { createSandbox, type SandboxScope } from './create-sandbox';
import { workOut } from './expressions';

const closing = new AbortController();
afterAll(() => closing.abort());

const sandbox = createSandbox(
  createBackground({
    closing: closing.signal,
    pace: () => 0,
    outsideRequest: (work) => work(),
    onFault: (error) => {
      throw error;
    },
  }),
);

/**
 * The `from` pairs cross over: item 0 was made from order 1, so `.item` gives id 8 there, while a
 * lookup by the item's own index would give 7.
 */
const scope: SandboxScope = {
  variables: { $now: '2026-07-15T02:00:00.000Z', $vars: { shop: '書店' } },
  items: [
    { json: { title: '海邊的書', price: 320 }, from: [0, 1] },
    { json: { title: '山中信', tags: ['新書'] }, from: [0, 0] },
  ],
  nodes: [
    { name: "Get user's orders", items: [{ json: { id: 7 } }, { json: { id: 8 } }] },
    { name: '__proto__', items: [{ json: { id: 9 } }] },
  ],
};

describe('Expressions', () => {
  // A missing value is null when it stands alone, but leaves no text between other pieces.
  test.each<[unknown, unknown]>([
    ['={{ $json.price * 2 }}', 640],
    ['={{ $json.missing }}', null],
    ['={{ {a: [1]} }}', { a: [1] }],
    ['=《{{ $json.title }}》{{ $json.missing }}{{ [1] }}', '《海邊的書》[1]'],
    [String.raw`=\{{ $json.price }}`, '{{ $json.price }}'],
    ['=', ''],
    ['{{ $json.price }}', '{{ $json.price }}'],
    [{ rows: [{ value: '={{ $now.slice(0, 4) }}', fixed: 1 }] }, { rows: [{ value: '2026', fixed: 1 }] }],
    [`={{ $("Get user's orders").item.json.id }}`, 8],
    [`={{ $('__proto__').first().json.id + $node["__proto__"].json.id }}`, 18],
    ['={{ $input.all().length + $input.last().json.tags[0] + $vars.shop }}', '2新書書店'],
  ])('%j gives %j', async (value, expected) => {
    expect(await workOut(sandbox, scope, [{ value, item: 0 }])).toEqual([{ value: expected }]);
  });

  test('an error in one value leaves the others alone', async () => {
    // Each piece of code is evaluated as a task of its own, so even a syntax error stays with its
    // value.
    const given = ['={{ nothing }}', '={{ 1 + }}', "={{ $('沒有').item }}", '={{ $json.title }}'];
    const results = await workOut(
      sandbox,
      scope,
      given.map((value) => ({ value, item: 1 })),
    );
    expect(results).toEqual([
      { error: expect.stringContaining('nothing') },
      { error: expect.stringContaining('SyntaxError') },
      { error: '節點「沒有」還沒有資料。' },
      { value: '山中信' },
    ]);
  });
});

describe('code from outside', () => {
  test('code has no access to Node', async () => {
    // The last entry builds a function from text, which still sees only the globals of QuickJS.
    const code =
      '[typeof process, typeof require, typeof fetch, typeof setTimeout, this.constructor.constructor("return typeof process")()]';
    expect(await sandbox.run(scope, [{ item: 0, code }], 3000)).toEqual([
      { value: Array(5).fill('undefined') },
    ]);
  });

  // Cases without a limit of their own get 30 seconds, so that memory or depth runs out before
  // time does.
  test.each<[string, string, string, number?]>([
    ['a loop without an end', 'while (true);', '運算太久，已經停止。', 200],
    [
      'slow steps that QuickJS does not interrupt',
      'for (let t = "a".repeat(3e6);;) t.indexOf("b")',
      '運算太久，已經停止。',
      200,
    ],
    ['too much memory', '"a".repeat(1e9)', '用掉太多記憶體，已經停止。'],
    ['a recursion without an end', '(function f() { f() })()', '資料或程式的層數太多。'],
    ['code nested too deep', 'eval("(".repeat(1e5))', '資料或程式的層數太多。'],
    [
      'a result nested too deep',
      'let a = []; for (let i = 0; i < 1e5; i++) a = [a]; a',
      '資料或程式的層數太多。',
    ],
  ])('%s ends, and the next code runs', async (_, code, error, limitMs = 30_000) => {
    expect(await sandbox.run(scope, [{ item: 0, code }], limitMs)).toEqual([{ error }]);
    // This holds whether the thread survived the error or a new one had to start.
    expect(await sandbox.run(scope, [{ item: 0, code: '1 + 1' }], 30_000)).toEqual([{ value: 2 }]);
  });
});
