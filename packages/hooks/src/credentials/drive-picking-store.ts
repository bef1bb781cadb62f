import {
  askDrivePickerToken,
  pickedItemsOf,
  type DrivePickerState,
  type PickedItem,
} from '@velmora/core/credentials/drive-picker';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { GooglePicker } from '@velmora/core/platform/google-picker';
import type { DrivePicking } from '@velmora/core/platform/platform-interfaces';
import { atPress } from '@velmora/core/web/press/at-press';
import { createStore } from 'zustand/vanilla';

export interface DrivePickingState {
  /** In the order in which they were first chosen. Only Google stores the choice. */
  picked: readonly PickedItem[];
  busy: boolean;
  /** Whether the chooser could not be opened the last time. */
  failed: boolean;
  /** Whether the account must be connected again before anything can be chosen. */
  reconnectNeeded: boolean;
}

export interface DrivePickingParts {
  http: HttpClient;
  /** Null if the client cannot show Google's file chooser. */
  chooser(): DrivePicking | null;
  isMounted(): boolean;
}

/** Opens Google's file chooser and lists what was chosen. */
export function createDrivePickingStore({ http, chooser, isMounted }: DrivePickingParts) {
  const store = createStore<DrivePickingState>(() => ({
    picked: [],
    busy: false,
    failed: false,
    reconnectNeeded: false,
  }));

  const add = (items: readonly PickedItem[]) =>
    store.setState(({ picked }) => {
      const known = new Map(picked.map((item) => [item.id, item]));
      for (const item of items) if (!known.has(item.id)) known.set(item.id, item);
      return { picked: [...known.values()] };
    });

  async function show({ file, picker: settings }: DrivePickerState, { load, origin }: DrivePicking) {
    if (!settings) return;
    const press = atPress();
    const answer = await askDrivePickerToken(http, settings.token_url);
    if (answer.kind === 'reconnect_needed') return store.setState({ reconnectNeeded: true });
    if (answer.kind === 'failed') throw new Error('The site gave no token.');

    const google = await load();
    const builder = new google.PickerBuilder();
    builder.addView(viewOf(google, file ?? null));
    builder.enableFeature(google.Feature.MULTISELECT_ENABLED);
    builder.setOAuthToken(answer.accessToken);
    builder.setDeveloperKey(settings.api_key);
    builder.setAppId(settings.project_number);
    builder.setOrigin(origin());
    builder.setCallback((data) => add(pickedItemsOf(google, data)));
    const open = () => {
      if (isMounted()) builder.build().setVisible(true);
    };
    press.ifStillWaiting(open, { title: '可以挑選檔案了' });
  }

  async function open(state: DrivePickerState): Promise<void> {
    const drivePicking = chooser();
    if (!drivePicking || !state.picker || store.getState().busy) return;
    store.setState({ busy: true, failed: false });
    await show(state, drivePicking).catch(() => store.setState({ failed: true }));
    store.setState({ busy: false });
  }

  let hasOpenedByItself = false;
  return {
    store,
    open,
    /**
     * The person came to choose something, so the chooser opens by itself once. After that, only the button opens it.
     */
    async openByItself(state: DrivePickerState): Promise<void> {
      if (hasOpenedByItself) return;
      hasOpenedByItself = true;
      await open(state);
    },
  };
}

function viewOf(google: GooglePicker, file: string | null) {
  const view = new google.DocsView(google.ViewId.DOCS);
  view.setIncludeFolders(true);
  view.setSelectFolderEnabled(true);
  if (file !== null) view.setFileIds(file);
  return view;
}
