import { HttpError } from '@velmora/core/http/http-client';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { expect, onTestFinished, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { AppLeavingContext } from '../shared/app-leaving-context';
import { useCustomLink } from './use-custom-link';

test.each(['open', 'disappearing', 'gone'])(
  'a link that is refused while its app is %s is offered for copying once, when the person leaves',
  async (state) => {
    const lost: string[] = [];
    onTestFinished(pageUnsavedWork.onLostWords((words) => void lost.push(words)));
    let isLeaving = false;
    const answer = Promise.withResolvers<string>();
    const { result, act, rerender, unmount } = await renderHook(
      () =>
        useCustomLink(
          null,
          () => answer.promise,
          () => {},
        ),
      { wrapper: ({ children }) => <AppLeavingContext value={isLeaving}>{children}</AppLeavingContext> },
    );
    const refuse = () =>
      act(async () => {
        answer.reject(new HttpError(422, 'taken', { message: '這個連結已經有人使用。' }));
        await answer.promise.catch(() => {});
      });

    await act(() => {
      result.current.type('handbook');
      result.current.save();
    });
    if (state === 'open') await refuse();
    isLeaving = true;
    await rerender();
    if (state === 'disappearing') await refuse();
    await unmount();
    if (state === 'gone') await refuse();
    await expect.poll(() => lost).toEqual(['handbook']);
  },
);
