import { mayHaveBeenDone } from '@velmora/core/http/request-failures';
import {
  type AccessScope,
  type NewPersonalToken,
  newPersonalTokenOf,
  type PersonalTokenDraft,
  type PersonalTokenLifetime,
  startingPersonalTokenDraft,
} from '@velmora/core/settings/api-access/personal-token';
import {
  type PersonalTokenRefusal,
  personalTokenRefusal,
} from '@velmora/core/settings/api-access/personal-token-refusal';
import { createStore } from 'zustand/vanilla';

export interface PersonalTokenFormState extends PersonalTokenRefusal {
  draft: PersonalTokenDraft;
  saving: boolean;
  rename(name: string): void;
  tick(scope: AccessScope, ticked: boolean): void;
  pickLifetime(lifetime: PersonalTokenLifetime): void;
  /** Also called by Enter while the button is disabled, so it does nothing while a token is being created. */
  submit(): Promise<void>;
  cancel(): void;
}

export interface PersonalTokenFormParts {
  make(given: NewPersonalToken): Promise<string>;
  /** Called with the new token, which the form does not keep. */
  onMade(token: string): void;
  /** `mayBeMade` means that a response was lost, so the site may have a token that nobody has seen. */
  onClose(mayBeMade: boolean): void;
}

const NO_REFUSAL: PersonalTokenRefusal = { messages: {}, failure: '' };

export function createPersonalTokenFormStore({ make, onMade, onClose }: PersonalTokenFormParts) {
  let mayBeMade = false;
  return createStore<PersonalTokenFormState>((set, get) => {
    const edit = (change: Partial<PersonalTokenDraft>) =>
      set(({ draft }) => ({ draft: { ...draft, ...change } }));
    return {
      ...NO_REFUSAL,
      draft: startingPersonalTokenDraft(),
      saving: false,
      rename: (name) => edit({ name }),
      tick: (scope, ticked) => edit({ scopes: { ...get().draft.scopes, [scope]: ticked } }),
      pickLifetime: (lifetime) => edit({ lifetime }),

      async submit() {
        if (get().saving) return;
        set({ ...NO_REFUSAL, saving: true });
        let token: string;
        try {
          const given = newPersonalTokenOf(get().draft);
          token = await make(given);
        } catch (error) {
          mayBeMade ||= mayHaveBeenDone(error);
          return set({ ...personalTokenRefusal(error), saving: false });
        }
        set({ saving: false });
        onMade(token);
      },

      cancel: () => onClose(mayBeMade),
    };
  });
}
