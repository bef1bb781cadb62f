/*
 * Tests the fields that depend on the site, in a browser and against a practice site with seeded
 * workflows and tables. `openNode` shows the form of one node type and keeps its values in a store
 * outside the component. A test acts on the page, reads the saved values with `held`, changes them
 * from outside with `put`, and checks with `asked` which requests the site received.
 */
import { useQuery } from '@tanstack/react-query';
import { locatorValue } from '@velmora/core/workflow/node-form/choices/locator-value';
import { nodeFormEndpoints } from '@velmora/core/workflow/node-form/node-form-endpoints';
import { readNodeTypes } from '@velmora/core/workflow/workflow-requests';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { SEEDED_TABLES } from '../../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { SEEDED_WORKFLOWS } from '../../../../../../practice-site/src/features/workflow/seed/seeded-workflows';
import { OpenWorkflowKeyContext } from '../../open-workflow-key';
import { FieldList } from '../field-list';

type Values = Record<string, unknown>;

/** Shows the form of one of the site's node types, for a workflow of the bookshop. */
async function openNode(typeName: string, start: Values) {
  // `setState` merges, so a change to one field leaves the other values as they are. `useStore`
  // renders the form again after each change, whether it came from the form or from `put`.
  const store = createStore(() => start);
  function Screen() {
    const http = useHttpClient();
    const { data: types } = useQuery({ queryKey: ['types'], queryFn: () => readNodeTypes(http) });
    const values = useStore(store);
    // Until the node types have arrived there is no `type` and the screen is empty, so the tests
    // wait for their first element.
    const type = types?.find(({ name }) => name === typeName);
    return (
      type && (
        <OpenWorkflowKeyContext value={SEEDED_WORKFLOWS.orders}>
          <div className="h-full w-[498px] overflow-y-auto bg-surface-2 p-4">
            <FieldList
              fields={type.fields}
              values={values}
              nodeType={type.name}
              onChange={(key, value) => store.setState({ [key]: value })}
            />
          </div>
        </OpenWorkflowKeyContext>
      )
    );
  }
  const app = await openApp({ app: Screen, seed: ['workflow', 'customData'] });
  // Only the bodies are returned, so that a test can compare the field and the parameters of each
  // request.
  const asked = async (endpoint: (typeof nodeFormEndpoints)['fieldOptions' | 'fieldColumns']) =>
    (await app.site.askedFor(endpoint)).map(({ body }) => body as { field: string; parameters: Values });
  return { ...app, held: store.getState, put: store.setState, asked };
}

/**
 * Without `exact`, a name would also match longer names that contain it.
 */
const picker = (name: string) => page.getByRole('combobox', { name, exact: true });
const option = (name: string) => page.getByRole('option', { name, exact: true });
const box = (name: string) => page.getByRole('textbox', { name, exact: true });

test('the site searches for tables, and typing in another field reads no options again', async () => {
  const { held, put, asked } = await openNode('tableRows', { table: locatorValue('list') });
  const { fieldOptions } = nodeFormEndpoints;
  await page.getByRole('searchbox', { name: '搜尋' }).click();
  await userEvent.keyboard('書籍');
  // The search is sent only after a pause in typing, so the requests are polled.
  await expect.poll(async () => (await asked(fieldOptions)).at(-1)?.parameters).toEqual({ search: '書籍' });
  await picker('資料表').click();
  await option('書籍').click();
  expect(held().table).toEqual(locatorValue('list', SEEDED_TABLES.books));
  // The box still contains the first word, so typing continues it and the next search is for both
  // words together.
  await page.getByRole('searchbox', { name: '搜尋' }).click();
  await userEvent.keyboard('沒有');
  await expect
    .poll(async () => (await asked(fieldOptions)).at(-1)?.parameters)
    .toEqual({ search: '書籍沒有' });
  await expect.element(page.getByText('沒有符合的選項')).toBeVisible();
  // The last search has no results, yet the select must still name the picked table.
  // `ResourceLocatorField` remembers its option for this.
  await expect.element(picker('資料表')).toHaveTextContent('書籍');

  await picker('排序').click();
  await option('定價').click();
  expect(held().sortBy).toEqual(expect.any(String));
  const before = await asked(fieldOptions);
  // There is one request for the empty search at the start and one for each pause in typing, not
  // one for each character.
  expect(before.filter(({ field }) => field === 'table').map(({ parameters }) => parameters.search)).toEqual([
    '',
    '書籍',
    '書籍沒有',
  ]);
  await box('標題包含').click();
  await userEvent.keyboard('潮');
  await page.getByRole('button', { name: '重新載入選項' }).click();
  // Exactly one more request is expected, the one of the reload button. A read caused by typing in
  // the title box would make it two or more.
  await expect.poll(async () => (await asked(fieldOptions)).length).toBe(before.length + 1);

  await picker('資源指定模式').click();
  await option('輸入 ID').click();
  expect(held().table).toEqual(locatorValue('id'));
  await box('輸入 ID').click();
  // In `userEvent.keyboard`, a doubled opening brace types a single one, so this enters ={{
  // $json.table }}. Closing braces are typed as they stand.
  await userEvent.keyboard('={{{{ $json.table }}');
  expect(held().table).toEqual(locatorValue('id', '={{ $json.table }}'));
  // The options for sorting depend on the table, which is now known only when the workflow runs.
  await expect.element(page.getByText('「資料表」使用運算式，執行時才知道有哪些選項。')).toBeVisible();

  // An imported graph may contain the Expression in place of the whole locator.
  put({ table: '={{ $json.other }}' });
  await expect.element(box('輸入 ID')).toHaveTextContent('{{ $json.other }}');
  await expectAccessible();
});

test('the columns of a table are filled with its own inputs, or by Expressions', async () => {
  const table = locatorValue('list', SEEDED_TABLES.books);
  const { held, put } = await openNode('tableRows', { operation: 'create', table });
  const columns = () => (held().columns as { values: Values }).values;
  await expect.element(page.getByText('定價', { exact: true })).toBeVisible();
  // These columns must not be offered. The check comes after a column has appeared, because before
  // that their absence would prove nothing.
  for (const name of ['會員價', '登錄時間', '出版社信箱']) {
    expect(page.getByText(name, { exact: true }).query()).toBeNull();
  }

  await page.getByRole('spinbutton', { name: '定價' }).click();
  await userEvent.keyboard('480');
  expect(Object.values(columns())).toEqual([480]);
  // The box now contains "480e", which is not a number. The problem is shown and the saved 480
  // stays.
  await userEvent.keyboard('e');
  await expect.element(page.getByText('請輸入數字')).toBeVisible();
  expect(Object.values(columns())).toEqual([480]);
  // The values are stored under the ids of their columns, so the id of the price column is taken
  // from the value itself.
  const [price = ''] = Object.keys(columns());
  await page.getByRole('button', { name: '改用運算式' }).first().click();
  // Control and A select the old text, so that the Expression replaces it. It is typed without
  // "=", which the saved value has nevertheless.
  await userEvent.keyboard('{Control>}a{/Control}{{{{ $json.price }}');
  expect(columns()).toEqual({ [price]: '={{ $json.price }}' });

  await picker('欄位對應模式').click();
  await option('依欄位名稱對應').click();
  await expect.element(page.getByText(/輸入項目會依欄位名稱自動對應/)).toBeVisible();
  put({ table: locatorValue('id', '={{ $json.table }}') });
  await picker('欄位對應模式').click();
  await option('逐欄填寫').click();
  await expect.element(page.getByText(/「資料表」使用運算式/)).toBeVisible();
  // The Expression has survived the change to the other mode and back, and also a table whose
  // columns cannot be listed.
  expect(held().columns).toEqual({ mode: 'define', values: { [price]: '={{ $json.price }}' } });
});

test('columns and tables that could not be read are read again by a press, and nobody is told to choose a table first', async () => {
  const { site, put } = await openNode('tableRows', { operation: 'create', table: locatorValue('list') });
  const refused = { answer: { status: 500 } };
  // The refusal is set up before the table is chosen, because choosing it starts the read. It
  // applies to one request, so the press on the button gets an answer.
  await site.disturb({ method: 'POST', path: nodeFormEndpoints.fieldColumns.path, ...refused, times: 1 });
  put({ table: locatorValue('list', SEEDED_TABLES.books) });
  await expect.element(page.getByText('欄位載入失敗，請再試一次。')).toBeVisible();
  // A failed read also leaves no columns, but must not look as if no table was chosen.
  await expect.element(page.getByText(/請先選擇資料表/)).not.toBeInTheDocument();
  await page.getByRole('button', { name: '再試一次' }).click();
  await expect.element(page.getByText('定價', { exact: true })).toBeVisible();
});

test('the note that there is nothing to choose is shown only after the options were read, and not while they are read again', async () => {
  const { site } = await openNode('runWorkflow', {});
  // The note must be visible first, or its absence later would prove nothing.
  await expect.element(page.getByText(/還沒有工作流開放給這個工作流/)).toBeVisible();
  const held = await site.hold(nodeFormEndpoints.fieldOptions);
  await page.getByRole('button', { name: '重新載入選項' }).click();
  // The request has reached the site and is held there, so the next check falls within the second
  // read.
  await held.arrived();
  await expect.element(page.getByText(/還沒有工作流開放給這個工作流/)).not.toBeInTheDocument();
  await held.release();
});
