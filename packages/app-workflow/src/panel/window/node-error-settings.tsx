/*
 * Edits the settings that a node has regardless of its type, such as its name, notes, retries and
 * reaction to a failure. The values shown come from the draft in the settings store, and each
 * control writes only its own key back through `setDraft`, so the form keeps no copy of them.
 * Triggers get fewer controls. The on/off settings share one small switch component, which is
 * drawn from its props alone.
 */
import {
  FAILURE_CHOICES,
  LONGEST_WAIT_MS,
  MOST_TRIES,
  MOST_TURNS,
  STOP_WORKFLOW,
  type NodeSettings,
} from '@velmora/core/workflow/node-form/node-settings-rules';
import type { NodeSettingsStore } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { Toggle } from '@velmora/ui/form/choices/toggle';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { Textarea } from '@velmora/ui/form/text-box/textarea';
import { useId } from 'react';
import { useStore } from 'zustand';
import { SettingNumberBox } from './setting-number-box';

/**
 * These texts tell the user how a run treats each setting, but nothing in this form enforces them.
 * A change to the run rules needs a matching change here.
 */
const NOTES = {
  name: '重新命名會一併更新連線、釘選資料，以及其他節點的運算式、程式碼與 HTML 範本中以 $("舊名稱")、$node["舊名稱"]、$node.舊名稱 或 $items("舊名稱") 指向這個節點的地方。',
  disabled:
    '停用後這個節點不會執行，但輸入項目會原樣傳給下一個節點，所以後面的分支照常進行。觸發節點不能停用，從停用的觸發節點啟動會直接失敗。',
  alwaysOutputData:
    '這個節點執行成功、第一條出口卻沒有任何項目時，從第一條出口送出一筆空的項目，讓後面的節點照常執行。其他出口照舊。用在「條件判斷 (IF)」上時，沒有項目符合的 true 也會收到這筆空的項目；第一條出口接回迴圈時，迴圈會一直跑到執行次數上限。',
  executeOnce: '每一次執行，這個節點只取每一條入口的第一筆項目，其餘的不處理。前面送來幾次，它就執行幾次。',
  retryOnFail: '節點失敗時自動重試，全部用完仍失敗才依下方「這個節點失敗時」處理。',
  neverRetries:
    '這個節點不會重試：它失敗時可能已經在網站外做了事，例如送出訊息或寄出信，再試一次就會做兩次。所以不管這裡怎麼設，它都只執行一次。',
  turnCap:
    '留空表示不限，這個節點就只受專案的上限管。填了數字，就是這個節點在一次執行中最多跑幾次。專案的上限一樣有效，所以填得比專案大不會有作用。',
};

/**
 * Used both as the visible label and as the accessible name of the select, because that label has
 * no `htmlFor` to link the two.
 */
const ON_ERROR = '這個節點失敗時';

export interface NodeErrorSettingsProps {
  settings: NodeSettingsStore;
  isTrigger: boolean;
  /**
   * Only swaps the note under the retry switch. The switch and its number boxes can still be
   * changed.
   */
  neverRetries: boolean;
  disabled: boolean;
}

/** 「節點設定」: the settings that every node has, in addition to the fields of its type. */
export function NodeErrorSettings({ settings, isTrigger, neverRetries, disabled }: NodeErrorSettingsProps) {
  const draft = useStore(settings, (state) => state.draft);
  // Looks up the store when a control changes, so the handler does not depend on the state that a
  // render has captured.
  const set = (changes: Partial<NodeSettings>) => settings.getState().setDraft(changes);
  // Prefix for the ids of the inputs, so that each label finds its own input even if the form is
  // on the page twice.
  const id = useId();

  // The boxes for tries and wait appear only while `retryOnFail` is on, and a null from them is
  // stored as 0. The turn cap keeps null, which stands for no limit, and a null from the failure
  // select is stored as `STOP_WORKFLOW`. A trigger has no switches for empty output and for
  // running once, and no turn cap, but it keeps the retries and the failure choice.
  return (
    <div className="flex flex-col gap-5">
      <Label label="節點名稱" htmlFor={`${id}-name`}>
        <TextInput
          id={`${id}-name`}
          value={draft.name}
          disabled={disabled}
          onChange={(name) => set({ name: String(name) })}
        />
        <StatusText size="xs">{NOTES.name}</StatusText>
      </Label>
      <Label label="備註" htmlFor={`${id}-notes`}>
        <Textarea
          id={`${id}-notes`}
          rows={2}
          value={draft.notes}
          disabled={disabled}
          onChange={(notes) => set({ notes })}
        />
      </Label>
      <NodeSettingSwitch
        title="執行開關"
        words="停用這個節點"
        note={NOTES.disabled}
        on={draft.disabled}
        disabled={disabled}
        onChange={(on) => set({ disabled: on })}
      />
      {!isTrigger && (
        <>
          <NodeSettingSwitch
            title="輸出"
            words="總是輸出資料"
            note={NOTES.alwaysOutputData}
            on={draft.alwaysOutputData}
            disabled={disabled}
            onChange={(alwaysOutputData) => set({ alwaysOutputData })}
          />
          <NodeSettingSwitch
            title="輸入"
            words="只執行一次"
            note={NOTES.executeOnce}
            on={draft.executeOnce}
            disabled={disabled}
            onChange={(executeOnce) => set({ executeOnce })}
          />
        </>
      )}
      <NodeSettingSwitch
        title="錯誤重試"
        words="失敗時重試"
        note={neverRetries ? NOTES.neverRetries : NOTES.retryOnFail}
        on={draft.retryOnFail}
        disabled={disabled}
        onChange={(retryOnFail) => set({ retryOnFail })}
      />
      {draft.retryOnFail && (
        <div className="grid grid-cols-2 gap-2 pl-11">
          <Label size="xs" label={`總嘗試次數（最多 ${MOST_TRIES} 次）`} htmlFor={`${id}-tries`}>
            <SettingNumberBox
              id={`${id}-tries`}
              min={1}
              max={MOST_TRIES}
              value={draft.maxTries}
              empty={0}
              disabled={disabled}
              onChange={(maxTries) => set({ maxTries: maxTries ?? 0 })}
            />
          </Label>
          <Label size="xs" label={`重試間隔（最多 ${LONGEST_WAIT_MS} 毫秒）`} htmlFor={`${id}-wait`}>
            <SettingNumberBox
              id={`${id}-wait`}
              min={0}
              max={LONGEST_WAIT_MS}
              step={100}
              value={draft.waitBetweenTries}
              empty={0}
              disabled={disabled}
              onChange={(wait) => set({ waitBetweenTries: wait ?? 0 })}
            />
          </Label>
        </div>
      )}
      {!isTrigger && (
        <Label label={`執行次數上限（1 到 ${MOST_TURNS} 次）`}>
          <SettingNumberBox
            aria-label="執行次數上限"
            min={1}
            max={MOST_TURNS}
            value={draft.turnCap}
            empty={null}
            disabled={disabled}
            onChange={(turnCap) => set({ turnCap })}
          />
          <StatusText size="xs">{NOTES.turnCap}</StatusText>
        </Label>
      )}
      <Label label={ON_ERROR}>
        <SelectGroup
          aria-label={ON_ERROR}
          value={draft.onError}
          options={FAILURE_CHOICES}
          disabled={disabled}
          onChange={(picked) => set({ onError: String(picked ?? STOP_WORKFLOW) })}
        />
      </Label>
    </div>
  );
}

interface NodeSettingSwitchProps {
  title: string;
  /** The label beside the switch. A press on it also changes the switch. */
  words: string;
  note: string;
  /**
   * The state to show. A press changes nothing until the parent passes a new value.
   */
  on: boolean;
  disabled: boolean;
  onChange: (on: boolean) => void;
}

/**
 * The words serve twice, as the visible text and as the accessible name of the toggle. The title
 * above them is a plain paragraph and does not react to a press.
 */
export function NodeSettingSwitch({ title, words, note, on, disabled, onChange }: NodeSettingSwitchProps) {
  return (
    <div className="flex flex-col items-start gap-1.5">
      <p>{title}</p>
      <label className="flex cursor-pointer items-center gap-2.5 has-disabled:cursor-default">
        <Toggle aria-label={words} pressed={on} disabled={disabled} onPressedChange={onChange} />
        {words}
      </label>
      <StatusText size="xs">{note}</StatusText>
    </div>
  );
}
