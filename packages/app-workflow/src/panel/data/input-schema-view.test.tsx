import { ancestorGroups, variablesGroup } from '@velmora/core/workflow/node-data/ancestor-groups';
import { inputChoices } from '@velmora/core/workflow/node-data/input-choices';
import { createAncestorSchemas } from '@velmora/hooks/workflow/node-data/ancestor-schemas';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { pickUp } from '@velmora/test-kit/mouse';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from 'zustand';
import { DragPill } from '../drag-pill';
import { createFieldDrag } from '../field-drag';
import { FieldDragContext } from '../field-drag-context';
import { InputSchemaView } from './input-schema-view';

const GRAPH = {
  nodes: ['開始', '取資料', '寄信'].map((name) => ({ id: name, name, type: 't', position: [0, 0] as const })),
  connections: {
    開始: { main: [[{ node: '取資料', type: 'main', index: 0 }]] },
    取資料: { main: [[{ node: '寄信', type: 'main', index: 0 }]] },
  },
  pinData: {
    開始: [{ json: { 時間: '九點' } }],
    取資料: [{ json: { 客戶: '晨星', 門市: { 代號: 'north' } } }, { json: { 客戶: '北門' } }],
  },
};
const choices = inputChoices(GRAPH, '寄信', { inputNames: [], iconOf: () => '' });

function View() {
  const [store] = useState(() => createAncestorSchemas(choices));
  const [drag] = useState(createFieldDrag);
  const { collapsed, picked, toggle, pick } = useStore(store);
  const variables = {
    at: new Date(0),
    workflowId: 'w',
    workflowName: '訂單',
    prevNodeName: '取資料',
    variables: {},
  };
  const groups = [
    ...ancestorGroups({ graph: GRAPH, choices, reads: new Map(), picked }),
    variablesGroup(variables),
  ];
  return (
    <FieldDragContext value={drag}>
      <div className="flex h-96 w-96 flex-col">
        <InputSchemaView
          groups={groups}
          collapsed={collapsed}
          search=""
          draggable
          onToggle={toggle}
          onPick={pick}
        />
      </div>
      <DragPill />
    </FieldDragContext>
  );
}

it('unfolds the nearest node first, shows another item, and lets a field of an earlier node be dragged', async () => {
  await render(<View />);
  const shown = () =>
    page
      .getByRole('listitem')
      .elements()
      .map((row) => row.textContent);
  expect(shown()).toEqual([
    '取資料第 1 筆，共 2 筆',
    '客戶晨星',
    '門市',
    '代號north',
    '開始1 筆',
    '內建變數',
  ]);

  await page.getByRole('combobox', { name: '選擇「取資料」要看第幾筆資料' }).click();
  await page.getByRole('option', { name: '第 2 筆' }).click();
  await expect.element(page.getByText('北門')).toBeVisible();
  await page.getByRole('button', { name: '收合 門市' }).click();
  await page.getByRole('button', { name: '展開 開始' }).click();
  await expect
    .poll(shown)
    .toEqual(['取資料第 2 筆，共 2 筆', '客戶北門', '門市', '開始1 筆', '時間九點', '內建變數']);

  const mouse = await pickUp(page.getByText('九點'));
  await mouse.moveTo(page.getByText('內建變數'));
  await expect.element(page.getByTestId('drag-pill')).toHaveTextContent('時間');
  await mouse.release();
  await expectAccessible();
});
