import type { MoveQuestion } from '@velmora/core/permission/move-question';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLatest } from '../shared/use-latest';
import { createPermissionSave } from './permission-save';

/** Creates one save for each mounted form. It always uses the newest `send`. */
export function usePermissionSave<Body, Question = MoveQuestion>(send: (body: Body) => Promise<unknown>) {
  const latestSend = useLatest(send);
  const [{ store, ...commands }] = useState(() =>
    createPermissionSave<Body, Question>((body) => latestSend.read()(body)),
  );
  /** Also read after the form was unmounted, when the refusal can no longer be shown there. */
  const refusal = () => store.getState().error;
  return { ...useStore(store), ...commands, refusal };
}
