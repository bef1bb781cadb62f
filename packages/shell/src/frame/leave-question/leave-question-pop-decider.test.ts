import { createUnsavedWork } from '@velmora/core/workspace/unsaved-work';
import { expect, test } from 'vitest';
import { leaveQuestionPopDecider } from './leave-question-pop-decider';

function setUp() {
  const unsavedWork = createUnsavedWork();
  const boxes: { question: string; answer(yes: boolean): void; fail(): void }[] = [];
  const decider = leaveQuestionPopDecider(unsavedWork, {
    ask: (question) =>
      new Promise((resolve, reject) => {
        boxes.push({ question, answer: resolve, fail: () => reject(new Error('no box')) });
      }),
  });
  return { unsavedWork, boxes, decider };
}
const settle = () => new Promise((resolve) => setTimeout(resolve, 0));

test('Back and Forward are only delayed if they would lose unsaved work', async () => {
  const { unsavedWork, boxes, decider } = setUp();
  expect(decider.mustAsk('/board')).toBe(false);
  expect(await decider.decide('/board')).toBe(true);

  unsavedWork.hold({
    questionBefore: (leave) =>
      typeof leave === 'object' && leave.to.startsWith('/workflow/1') ? null : '離開嗎？',
  });
  expect(decider.mustAsk('/board')).toBe(true);
  expect(decider.mustAsk('/workflow/1/logs')).toBe(false);
  expect(boxes).toEqual([]);
});

test('the question is shown once for one address, and for another address only after the first answer', async () => {
  const { unsavedWork, boxes, decider } = setUp();
  const release = unsavedWork.hold({ questionBefore: () => '離開嗎？' });
  const answers = ['/board', '/board', '/calendar', '/calendar'].map((to) => decider.decide(to));
  await settle();
  expect(boxes).toHaveLength(1);

  boxes[0]?.answer(false);
  expect(await Promise.all(answers.slice(0, 2))).toEqual([false, false]);
  await settle();
  expect(boxes).toHaveLength(2);

  boxes[1]?.answer(true);
  expect(await Promise.all(answers.slice(2))).toEqual([true, true]);

  const waiting = decider.decide('/board');
  const later = decider.decide('/dataset');
  await settle();
  release();
  boxes[2]?.fail();
  await expect(waiting).rejects.toThrow('no box');
  // Nothing is unsaved any more, so the navigation that waited needs no question.
  expect(await later).toBe(true);
  expect(boxes).toHaveLength(3);
});
