/*
 * Shows who may see and change the fields of a view, with a list of the fields beside the settings
 * of the picked one. The panel reads one state from its part and passes it down, while changes go
 * straight to the store and come back through the hook. A field without its own list follows the
 * view; its switch creates or drops that list, and `GrantListPanel` edits it. Fields appear only
 * with the status `ready`; until then a loading text or a failure with another try takes their
 * place.
 */
import { cn } from '@velmora/core/look/cn';
import { failedRead, noneWords } from '@velmora/core/async/read';
import { CANDIDATES_READ_FAILED } from '@velmora/core/permission/permission-words';
import {
  FIELD_PERMISSION_READ_FAILED,
  type FieldPermissionEntry,
} from '@velmora/core/table-view/field-lists';
import { fieldListDraft } from '@velmora/hooks/table-view/settings-box/permission/field-list-draft';
import {
  useFieldPermissionPart,
  type FieldPermissionPart,
} from '@velmora/hooks/table-view/settings-box/permission/field-permission-part';
import type { FieldPermissionStore } from '@velmora/hooks/table-view/settings-box/permission/field-permission-store';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useState } from 'react';
import { GrantListPanel } from '../../../permission/grant-list-panel';
import { SettingSwitch } from '../setting-switch';
import { OptionPermissionList } from './option-permission-list';

/**
 * Taken from the hook itself, so that this panel and the list of choices follow its result without
 * a second declaration.
 */
export type FieldPermissionShown = ReturnType<typeof useFieldPermissionPart>;

export interface FieldPermissionPanelProps {
  part: Pick<FieldPermissionPart, 'store'>;
}

/** Who may see and change each field of a view. */
export function FieldPermissionPanel({ part }: FieldPermissionPanelProps) {
  const state = useFieldPermissionPart(part);
  // Keeps the token and not the entry, so that the pick stays valid when the store brings new
  // entry objects.
  const [token, setToken] = useState('title');
  // If the picked field is not in the list, the first one is shown.
  const picked = state.entries.find((entry) => entry.token === token) ?? state.entries[0];

  return (
    <div className="flex flex-col gap-4">
      <FormPaneTitle>欄位權限</FormPaneTitle>
      {state.status === 'failed' && (
        <ReadFailed
          read={failedRead(FIELD_PERMISSION_READ_FAILED, part.store.getState().readAgain)}
          data-test="field-permission-failed"
        />
      )}
      {(state.status === 'idle' || state.status === 'loading') && (
        <StatusText data-test="field-permission-loading">讀取中…</StatusText>
      )}
      {state.status === 'ready' && (
        <div data-test="field-permission-panel" className="flex flex-col gap-5 md:flex-row">
          <CardList state={state} picked={picked?.token} onPick={setToken} />
          {picked && <PickedCard key={picked.token} entry={picked} state={state} store={part.store} />}
        </div>
      )}
    </div>
  );
}

interface CardListProps {
  state: FieldPermissionShown;
  /**
   * Undefined only when there are no entries, since the panel falls back to the first one.
   */
  picked: string | undefined;
  onPick: (token: string) => void;
}

/**
 * Lists the fields in the order of the entries. The mark beside a name tells whether the field has
 * its own list (自訂) or follows the view (跟隨視圖).
 */
const CardList = ({ state, picked, onPick }: CardListProps) => (
  <ul
    aria-label="欄位"
    data-test="field-permission-entries"
    // The list scrolls by itself, so that the settings of the picked field stay visible.
    className="flex max-h-56 shrink-0 flex-col gap-0.5 overflow-y-auto md:sticky md:top-5 md:max-h-[calc(100vh-14rem)] md:w-44 md:self-start lg:w-52"
  >
    {state.entries.map(({ token, name }) => (
      <li key={token}>
        <button
          type="button"
          aria-pressed={token === picked}
          data-test="field-permission-entry"
          data-token={token}
          onClick={() => onPick(token)}
          className={cn(
            'flex h-8 w-full cursor-pointer items-center gap-2 rounded-md px-2 text-left transition-colors',
            token === picked ? 'bg-primary-wash text-primary-ink' : 'hover:bg-surface-hover',
          )}
        >
          <span className="min-w-0 flex-1 truncate">{name}</span>
          <span data-test="field-permission-mark" className="shrink-0 text-xs text-muted">
            {state.current[token] ? '自訂' : '跟隨視圖'}
          </span>
        </button>
      </li>
    ))}
  </ul>
);

interface PickedCardProps {
  entry: FieldPermissionEntry;
  state: FieldPermissionShown;
  store: FieldPermissionStore;
}

/**
 * The panel gives this component the token as its key, so local state below it does not carry over
 * to another field. Turning the switch on needs the candidates to be `ready`, but an existing list
 * can be dropped in any candidate status. Both need `mayManage`.
 */
function PickedCard({ entry, state, store }: PickedCardProps) {
  // A field without choices brings no `options`; the empty default then leaves out the list of
  // choices.
  const { token, options = [] } = entry;
  // An own list without anybody in it still counts as a list: nobody sees the field, not even the
  // owner of the view. No list at all means the opposite: whoever can enter the view may edit the
  // field.
  const hasOwnList = !!state.current[token];
  // These are actions, so they are read without a subscription. New renders come from `state`.
  const { own, follow, readAgain } = store.getState();
  return (
    <div data-test="field-permission-picked" className="@container/rights flex min-w-0 flex-1 flex-col gap-4">
      <SettingSwitch
        words="獨立設置欄位權限"
        dataTest="field-permission-own-list"
        on={hasOwnList}
        disabled={!state.mayManage || (!hasOwnList && state.candidateStatus !== 'ready')}
        className="self-start"
        onChange={(on) => (on ? own(token) : follow(token))}
      />
      {hasOwnList ? (
        <GrantListPanel
          draft={fieldListDraft(state, entry, store)}
          emptyNote={noneWords('還沒有加入任何對象。沒有人能看到這個欄位，視圖擁有者也一樣。')}
        />
      ) : (
        <>
          {state.candidateStatus === 'failed' && (
            <ReadFailed read={failedRead(CANDIDATES_READ_FAILED, readAgain)} />
          )}
          <p data-test="field-permission-follows" className="text-muted">
            能進入這個視圖的人都能編輯這個欄位
          </p>
        </>
      )}
      {options.length > 0 && <OptionPermissionList entry={entry} state={state} store={store} />}
    </div>
  );
}
