/*
 * Checks how the workflow list is grouped and searched, and which rows the menu of a workflow
 * offers. The list tests share rows that are parsed with the schema of the endpoint, so they also
 * depend on what that schema accepts.
 */
import * as v from 'valibot';
import { expect, it } from 'vitest';
import { noneWords } from '../../async/read';
import { workflowEndpoints } from '../workflow-endpoints';
import { emptyGroupText, groupWorkflows, matchesWorkflowSearch } from './workflow-list';
import { workflowMenuRows, type WorkflowMenuHandlers, type WorkflowMenuState } from './workflow-menu-rows';

const shop = { id: 'shop', name: 'B 書店' };
/**
 * The last of the six rows has no id and is dropped by the parsing, so the tests below count five.
 */
const { data: rows, projects } = v.parse(workflowEndpoints.list.answer, {
  data: [
    { id: '1', name: '每日訂單', project: shop, reader_is_member: true, owner: { id: 'lin' } },
    { id: '2', name: '退出的專案', project: { id: 'left', name: '舊店' }, owner: { id: 'lin' } },
    { id: '3', name: '別人的', owner: { id: 'chen' } },
    { id: '4', name: 'Mailer', description: '寄 MAIL 給客戶', owner: { id: 'lin' } },
    { id: '5', name: '沒有主人' },
    { name: '沒有 id' },
  ],
  projects: [shop, { id: 'empty', name: 'A 空的' }],
});

it('groups the workflows by place', () => {
  const groups = groupWorkflows(rows, 'lin', projects).map(({ title, rows: held }) => [
    title,
    held.map(({ id }) => id).join(),
  ]);
  // A project the person belongs to is shown even if it is empty. Row 2 is shared although "lin"
  // owns it, because its project is not among the given ones. Row 5 has no owner, so it cannot be
  // private.
  expect(groups).toEqual([
    ['A 空的', ''],
    ['B 書店', '1'],
    ['分享', '2,3,5'],
    ['私人', '4'],
  ]);
});

it('searches in names and descriptions', () => {
  const found = (search: string) => rows.filter((row) => matchesWorkflowSearch(row, search)).length;
  // A blank search is trimmed to an empty text, which every row includes, so all five are found.
  expect(['  ', ' mail ', '寄 mail', '不存在'].map(found)).toEqual([5, 1, 1, 0]);
  const texts = [
    emptyGroupText('project', true),
    emptyGroupText('project', false),
    emptyGroupText('private', false),
  ];
  expect(texts).toEqual(['（沒有符合的）', '尚無可檢視的工作流', '（沒有）'].map(noneWords));
});

it('the menu 「更多」 lists what the person may do, and the addresses of each trigger', () => {
  const done: unknown[] = [];
  const does =
    (name: string) =>
    (...given: unknown[]) =>
      void done.push([name, ...given]);
  const form = { id: '7', node_name: '報名', live_url: 'live', test_url: 'test' };
  const state: WorkflowMenuState = {
    isOwner: true,
    hasPermissionsWindow: true,
    webhooks: [{ ...form, id: '5', node_name: '收單', method: 'POST' }],
    forms: [form],
    isCopied: (key) => key === 'test-5',
  };
  const handlers: WorkflowMenuHandlers = {
    openPermissions: does('permissions'),
    openSettings: does('settings'),
    copy: does('copy'),
    openTestForm: does('open'),
    remove: does('remove'),
  };
  const menu = workflowMenuRows(state, handlers);
  expect(menu.map(({ label }) => label)).toEqual([
    ...['權限', '工作流設定', '收單（POST）', '複製正式網址', '已複製'],
    ...['報名（表單）', '複製正式網址', '複製測試網址', '開啟測試表單', '刪除'],
  ]);
  // The slice leaves out the last row, which deletes, and runs the two before it: copying the test
  // address of the form and opening its test form.
  for (const { run } of menu.slice(-3, -1)) run?.();
  expect(done).toEqual([
    ['copy', 'test', 'form-test-7'],
    ['open', form],
  ]);

  const ofReader = workflowMenuRows(
    { ...state, isOwner: false, hasPermissionsWindow: false, forms: [] },
    handlers,
  );
  expect(ofReader.map(({ key }) => key)).toEqual(['settings', 'hook-5', 'live-5', 'test-5']);
});
