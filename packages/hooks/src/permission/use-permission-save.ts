import type { MoveQuestion } from '@velmora/core/permission/move-question';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLatest } from '../shared/use-latest';
import { createPermissionSave } from './permission-save';

/** One save for a form's life, through the `send` of its newest draw. */
export function usePermissionSave<Body, Question = MoveQuestion>(send: (body: Body) => Promise<unknown>) {
  const latestSend = useLatest(send);
  const [{ store, ...commands }] = useState(() =>
    createPermissionSave<Body, Question>((body) => latestSend.read()(body)),
  );
  /** Also read after the form has left the page, when no draw tells of a refusal. */
  const refusal = () => store.getState().error;
  return { ...useStore(store), ...commands, refusal };
}
