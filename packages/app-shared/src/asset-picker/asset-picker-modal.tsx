/*
 * Lets a person answer a pick request with stored assets, new files or nothing. The picker's store
 * holds the list and the selection; a press goes to the store, which either hands back assets to
 * answer with or returns null. Every way out, including closing, passes through the single
 * `answer` function, so the owner hears one result. Later pages are loaded by `LaterPages` from
 * the same store.
 */
import type { AssetPickAnswer, AssetPickRequest } from '@velmora/core/asset-picker/asset-pick-request';
import {
  assetsListedFor,
  filesThatFit,
  isPickable,
  mayPressAssetCard,
  pickedAnswer,
  pickNumberOf,
} from '@velmora/core/asset-picker/asset-picker-rules';
import {
  addPickedLabel,
  ASSET_PICKER_FAILED,
  ASSET_PICKER_FULL_NOTE,
  ASSET_PICKER_LOADING,
  ASSET_PICKER_WORDS,
} from '@velmora/core/asset-picker/asset-picker-words';
import type { Asset } from '@velmora/core/media-editor/asset/asset';
import { leftOutWords, roomForFilesWords } from '@velmora/core/media-file/file-words';
import { failedRead, heldRows, isReadEmpty } from '@velmora/core/async/read';
import { type AssetPicker, createAssetPicker } from '@velmora/hooks/asset-picker/asset-picker-store';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { hasMoreAssets, isListCurrent } from '@velmora/hooks/media-editor/asset/asset-list-slice';
import { holdValue } from '@velmora/hooks/shared/hold-value';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { ReadLine } from '@velmora/ui/status/read-line';
import { Spinner } from '@velmora/ui/status/spinner';
import { useCallback, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { ListEnd } from '../layout/list-end';
import { useRefusalToast } from '../toast/use-refusal-toast';
import { AssetCard } from './asset-card';
import { UploadTile } from './upload-tile';

export interface AssetPickerModalProps {
  /** Read once, when the window opens. */
  request: AssetPickRequest;
  /** The file chooser's accept list. */
  accept: string;
  /** Called at most once. The window stays open until its owner removes it. */
  onAnswer(answer: AssetPickAnswer): void;
}

/** The window in which a person picks stored assets or chooses new files. It uploads nothing. */
export function AssetPickerModal({ request: asked, accept, onAnswer }: AssetPickerModalProps) {
  const http = useHttpClient();
  // The initialiser runs on the first render only, so the picker and its selection survive later
  // renders. The code below uses the picker's own `request`, not the prop, and a changed prop has
  // no effect.
  const [picker] = useState(() => createAssetPicker({ http, request: asked }));
  const { request, store } = picker;
  const assets = useStore(store, (state) => state.assets);
  const picked = useStore(store, (state) => state.picked);
  const answer = useOnce(onAnswer);
  const tellLeftOut = useRefusalToast();

  // Starts the first read after mounting. `void` drops the promise, because React would take a
  // returned value for a cleanup function.
  useEffect(() => void picker.open(), [picker]);

  // With null no answer is sent and the window stays as it is.
  const answerAssets = useCallback(
    (handed: Asset[] | null) => {
      if (handed) answer({ kind: 'assets', assets: handed });
    },
    [answer],
  );
  // Reads the store at the time of the press, so the function needn't change with the selection.
  // Its stable identity lets the memoised cards skip rendering.
  const press = useCallback(
    (asset: Asset) => answerAssets(store.getState().press(asset)),
    [answerAssets, store],
  );

  const words = ASSET_PICKER_WORDS[request.words];
  // The request decides which loaded assets are listed, so the grid can be empty although `assets`
  // isn't.
  const listed = assetsListedFor(request, assets);
  // 'first' and 'more' are told apart: a failed first read is reported in the empty grid and tried
  // again with `open`, a failed later page below the grid with `loadMore`.
  const hasFailed = useStore(store, (state) => state.failedRead === 'first');
  const isKnown = useStore(store, isListCurrent);
  const read = heldRows(
    listed,
    isKnown,
    hasFailed && failedRead(ASSET_PICKER_FAILED, () => void picker.open()),
  );

  return (
    <ModalShell
      title={words.title}
      widthClass="max-w-2xl"
      closesOnBackdrop
      onClose={() => answer(null)}
      footer={
        hasPickerFooter(request) && (
          <PickerFooter
            request={request}
            pickedCount={picked.length}
            onAdd={() => answerAssets(pickedAnswer(picked))}
          />
        )
      }
    >
      <div className="grid grid-cols-4 gap-2 sm:grid-cols-5">
        <UploadTile
          label={words.upload}
          accept={accept}
          disabled={request.room <= 0}
          onChosen={(chosen) => {
            // The files that fit are taken to be the front of `chosen`. If 3 of 5 fit, `slice(3)`
            // gives the last 2 to the message about files left out. If none fit, no answer is sent
            // and the person can choose again.
            const files = filesThatFit(request, chosen);
            tellLeftOut(leftOutWords(chosen.slice(files.length), roomForFilesWords(files.length)));
            if (files.length > 0) answer({ kind: 'files', files });
          }}
        />
        {listed.map((asset) => (
          <AssetCard
            key={asset.id}
            asset={asset}
            pickNumber={pickNumberOf(picked, asset)}
            disabled={!isPickable(asset) || !mayPressAssetCard(picked, asset, request.most)}
            onPress={press}
          />
        ))}
        {listed.length === 0 && (
          <div className="col-span-4 flex flex-col items-center justify-center gap-1 text-muted">
            {isReadEmpty(read) && <Icon name="image" className="text-2xl opacity-50" />}
            <ReadLine read={read} none={words.empty} reading={ASSET_PICKER_LOADING} centered />
            {isReadEmpty(read) && <p className="text-xs">{words.emptyHint}</p>}
          </div>
        )}
      </div>
      <LaterPages picker={picker} />
    </ModalShell>
  );
}

/**
 * Loads the next page when the end of the list comes into reach, and shows how that read is going.
 * `currentPage` is handed to `ListEnd` as the key of the batch, so it changes with the page.
 */
function LaterPages({ picker: { store, loadMore } }: { picker: AssetPicker }) {
  const hasMore = useStore(store, hasMoreAssets);
  const isLoadingMore = useStore(store, (state) => state.isLoadingMore);
  const currentPage = useStore(store, (state) => state.currentPage);
  const hasFailed = useStore(store, (state) => state.failedRead === 'more');
  // `isLoadingMore` is checked too, so the spinner stays until a running read is over, whatever
  // `hasMore` says by then.
  if (!hasMore && !isLoadingMore) return null;
  return (
    <>
      <ListEnd onReached={() => void loadMore()} batchKey={currentPage} />
      <p role="status" className="flex h-10 items-center justify-center gap-2 text-xs text-muted">
        {isLoadingMore && (
          <>
            <Spinner size="4" tone="quiet" />
            {ASSET_PICKER_LOADING}
          </>
        )}
      </p>
      {/* Without this message, the list would look complete. */}
      {hasFailed && (
        <ReadFailed
          read={failedRead(ASSET_PICKER_FAILED, () => void loadMore())}
          className="justify-center"
        />
      )}
    </>
  );
}

/** Lets the first answer through, so that a double press, or Escape right after a press, counts once. */
function useOnce(onAnswer: (answer: AssetPickAnswer) => void): (answer: AssetPickAnswer) => void {
  // Keeps the newest `onAnswer` within reach without making it a dependency, so the returned
  // function stays the same when the owner passes a new callback.
  const latest = useLatest(onAnswer);
  // The flag lives in a holder and not in React state, since a second call in the same event would
  // still see the old state value.
  const [answered] = useState(() => holdValue(false));
  return useCallback(
    (answer) => {
      if (answered.read()) return;
      // Set before the owner is called, so an answer triggered from inside `onAnswer` is dropped
      // as well.
      answered.set(true);
      latest.read()(answer);
    },
    [answered, latest],
  );
}

export interface PickerFooterProps {
  request: AssetPickRequest;
  /**
   * At 0 the add button is disabled, so the footer can't hand over an empty selection.
   */
  pickedCount: number;
  onAdd(): void;
}

/**
 * Shows how much is already held and, when several assets may be picked, the add button. With
 * `held` set and `most` at 1 there is only the count.
 */
export function PickerFooter({ request, pickedCount, onAdd }: PickerFooterProps) {
  // The modal makes the same check before it creates this element, so that its shell gets no
  // footer at all. Here it covers other places that render the exported footer.
  if (!hasPickerFooter(request)) return null;
  const { words, held, room, most } = request;
  return (
    <>
      <p className="grow text-center text-muted">
        {held && ASSET_PICKER_WORDS[words].held(held.count, held.most)}
        {held && room <= 0 && <span className="text-warning-ink">{ASSET_PICKER_FULL_NOTE}</span>}
      </p>
      {most > 1 && (
        <Button disabled={pickedCount === 0} onClick={() => onAdd()}>
          {addPickedLabel(pickedCount)}
        </Button>
      )}
    </>
  );
}

/**
 * A footer is needed for a held count or for picking more than one. With no `held`, a `most` of 1
 * gives false and a `most` of 2 gives true.
 */
function hasPickerFooter({ held, most }: AssetPickRequest): boolean {
  return held !== undefined || most > 1;
}
