/*
 * Checks when a move away from a page must ask about unsaved forms, and how reports of several
 * forms combine. Pages count as the same screen when their first path part is equal, so `/a/name`
 * and `/a/model` share their forms while `/b` does not.
 */
import { expect, test } from 'vitest';
import { createFormsUnsaved } from './forms-unsaved';

/** Another pane of the same row keeps the form. */
const rowOf = (address: string) => address.split('/')[1];
const create = () => createFormsUnsaved('/a/name', (page, to) => rowOf(page) !== rowOf(to));

test('only a move that takes unsaved work off the screen asks, and once', async () => {
  const forms = create();
  const questions: string[] = [];
  const answers: ((answer: boolean) => void)[] = [];
  const ask = (to: string) => {
    questions.push(to);
    return new Promise<boolean>((answer) => answers.push(answer));
  };
  expect(forms.askBeforeMove('/b', ask)).toBe(true);
  forms.reportUnsaved(true);
  expect(forms.askBeforeMove('/a/model', ask)).toBe(true);

  const first = forms.askBeforeMove('/b', ask);
  // The same address gets the promise of the open question, so `ask` is not called again.
  const again = forms.askBeforeMove('/b', ask);
  answers[0]!(false);
  expect([await first, await again, questions]).toEqual([false, false, ['/b']]);
  // The answered question was forgotten, so the same move asks anew.
  void forms.askBeforeMove('/b', ask);
  expect(questions).toHaveLength(2);
});

test('forms add up, and those of a page that was left count no more', () => {
  const forms = create();
  const hasUnsaved = () => forms.store.getState().hasUnsaved;
  forms.reportUnsaved(true, 'profile');
  forms.reportUnsaved(true, 'model');
  forms.reportUnsaved(false, 'profile');
  expect(hasUnsaved()).toBe(true);
  forms.show('/a/model');
  expect(hasUnsaved()).toBe(true);
  // Row `b` replaces row `a`, which empties the set although `model` never reported that it was
  // saved.
  forms.show('/b');
  expect(hasUnsaved()).toBe(false);
});
