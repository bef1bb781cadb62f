/*
 * Checks in a rendered screen that unsaved state belongs to the page on which a form reported it.
 * Each form reports from its mount effect, and the key remounts it when the page changes.
 */
import { useEffect, type ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useFormsUnsaved } from './use-forms-unsaved';

test('a form that opens unsaved with its page still counts, and goes with the page', async () => {
  let forms: ReturnType<typeof useFormsUnsaved> | undefined;
  function Form({ report }: { report: (unsaved: boolean) => void }): ReactNode {
    useEffect(() => report(true), [report]);
    return null;
  }
  function Screen({ page }: { page: string }): ReactNode {
    forms = useFormsUnsaved(page, (from, to) => from !== to);
    return page !== '/list' && <Form key={page} report={forms.reportUnsaved} />;
  }
  const { rerender } = await render(<Screen page="/one" />);
  await rerender(<Screen page="/two" />);
  expect(forms?.hasUnsaved).toBe(true);
  const mayLeave = vi.fn(async () => false);
  // The rule compares addresses, so moving from /two to /two loses nothing and gives true without
  // a question. Moving to /list asks `mayLeave`, whose false is passed on.
  expect(forms?.askBeforeMove('/two', mayLeave)).toBe(true);
  expect(await forms?.askBeforeMove('/list', mayLeave)).toBe(false);
  expect(mayLeave).toHaveBeenCalledExactlyOnceWith('/list');

  await rerender(<Screen page="/list" />);
  expect(forms?.hasUnsaved).toBe(false);
});
