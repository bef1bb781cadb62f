import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { createStore } from 'zustand/vanilla';
import { useLateRefusal } from './use-late-refusal';

test('a refusal is reported only while the form that would show it is not mounted', async () => {
  const form = createStore(() => ({ sending: true, refusal: '' }));
  const told: string[] = [];
  const mount = () =>
    renderHook(() =>
      useLateRefusal({
        form,
        isSending: ({ sending }) => sending,
        refusalOf: ({ refusal }) => refusal,
        nameOf: () => '書目.csv',
        tell: (words) => told.push(words),
      }),
    );
  const refuse = () => form.setState({ sending: false, refusal: '檔案太大' });

  await (await mount()).unmount();
  const second = await mount();
  refuse();
  expect(told).toEqual([]);

  form.setState({ sending: true, refusal: '' });
  await second.unmount();
  refuse();
  expect(told).toEqual([expect.stringMatching(/書目\.csv.*檔案太大/)]);
});
