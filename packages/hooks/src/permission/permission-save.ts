import type { MoveQuestion } from '@velmora/core/permission/move-question';
import { defaultRefusalWords } from '@velmora/core/sharing/share-words';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface PermissionSaveState<Body, Question> {
  saving: boolean;
  /** Empty if there is no error. */
  error: string;
  waiting: { body: Body; question: Question } | null;
}

export interface PermissionSave<Body, Question> {
  store: StoreApi<PermissionSaveState<Body, Question>>;
  /**
   * Returns whether the body was saved. If there is a question, the body is only kept until the person has answered.
   */
  submit(body: Body, question?: Question | null): Promise<boolean>;
  /** Sends the kept body. */
  confirm(): Promise<boolean>;
  cancel(): void;
  /** Shows why the form cannot be saved. */
  refuse(words: string): void;
}

/** Saves the permissions in a form. The form must disable 儲存 while `saving` is true. */
export function createPermissionSave<Body, Question = MoveQuestion>(
  send: (body: Body) => Promise<unknown>,
): PermissionSave<Body, Question> {
  const store = createStore<PermissionSaveState<Body, Question>>(() => ({
    saving: false,
    error: '',
    waiting: null,
  }));

  async function submit(body: Body, question?: Question | null) {
    if (question != null) {
      store.setState({ error: '', waiting: { body, question } });
      return false;
    }
    store.setState({ error: '', waiting: null, saving: true });
    try {
      await send(body);
      store.setState({ saving: false });
      return true;
    } catch (failure) {
      store.setState({ saving: false, error: defaultRefusalWords(failure) });
      return false;
    }
  }

  return {
    store,
    submit,
    async confirm() {
      const { waiting } = store.getState();
      return waiting !== null && submit(waiting.body);
    },
    cancel: () => store.setState({ waiting: null }),
    refuse: (error) => store.setState({ error }),
  };
}
