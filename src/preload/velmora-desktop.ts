/*
 * Builds the `velmoraDesktop` object, whose methods turn plain calls into messages on a
 * `BridgeWire`. Calls of the page go through `ask`, which looks up the channel for a key and
 * returns the promise of the wire. Events go the other way through `on`, which pairs a channel
 * with a reader that checks and narrows the raw value before it is passed on as typed. No state is
 * kept here, so the methods can be called in any order. The folder and browser groups are built by
 * helpers that receive the same `ask` and `on`.
 */
import type { BridgeWire } from '../shared/bridge-wire';
import { BRIDGE_CHANNELS, type BridgeEventKey, type BridgeRequestKey } from '../shared/bridge-channels';
import { clientPlatformOf } from '../shared/client-platform';
import { isRecord } from '../shared/is-record';
import { isPageMenuAction } from '../shared/page-menu-actions';
import { isReadyUpdate } from '../shared/ready-update';
import { isTitleBarMenuKind } from '../shared/title-bar-menus';
import type { VelmoraDesktop } from '../shared/velmora-desktop';
import { listen } from './listen';

/** Adds the object to the page through which the main page and the Find Bar use the main process. */
export function exposeVelmoraDesktop(wire: BridgeWire): void {
  wire.expose('velmoraDesktop', createVelmoraDesktop(wire));
}

/**
 * Uses helpers declared as constants further down, so it can be called only after this module has
 * finished loading.
 */
export function createVelmoraDesktop(wire: BridgeWire): VelmoraDesktop {
  // Nothing is checked here: the main process checks every argument, and its responses can be trusted.
  const ask = <Answer>(key: BridgeRequestKey, value?: unknown) =>
    wire.ask(BRIDGE_CHANNELS[key], value) as Promise<Answer>;
  // Works in two steps: the first call fixes the channel and the reader when the object is built,
  // the second takes the page's listener. A reader returns `undefined` for a value that does not
  // have the expected form, which keeps `null` free as a real value.
  const on =
    <Value>(key: BridgeEventKey, read: (value: unknown) => Value | undefined) =>
    (listener: (value: Value) => void) =>
      listen(wire, BRIDGE_CHANNELS[key], read, listener);

  return {
    signIn: {
      openReturnAddress: () => ask('openReturnAddress'),
      open: (authorizationUrl) => ask('openSignIn', authorizationUrl),
      cancel: () => ask('cancelSignIn'),
    },
    tokenVault: {
      read: () => ask('readTokens'),
      write: (text) => ask('writeTokens', text),
      clear: () => ask('clearTokens'),
    },
    client: { platform: clientPlatformOf(wire.platform) },
    updates: {
      readyUpdate: () => ask('readyUpdate'),
      onReady: on('updateReady', (value) => {
        // `null` is a valid message of its own and differs from a malformed one, which gives
        // `undefined`. For an update, a new object is built with just the two fields that the page
        // may rely on.
        if (value === null) return null;
        return isReadyUpdate(value) ? { version: value.version, way: value.way } : undefined;
      }),
      restartNow: () => ask('restartNow'),
    },
    files: { saveFrom: (address, name) => ask('saveFile', { address, name }) },
    window: { bringToFront: () => ask('bringToFront'), regainKeyboard: () => ask('regainKeyboard') },
    taskbar: { show: (shown) => ask('showTaskbarCount', shown) },
    titleBarMenus: {
      open: (kind, bar) => ask('openTitleBarMenu', { kind, bar }),
      onMenuShown: on('titleBarMenuShown', (value) =>
        value === null || isTitleBarMenuKind(value) ? value : undefined,
      ),
      onPageAction: on('titleBarPageAction', (value) => (isPageMenuAction(value) ? value : undefined)),
      reportPageActions: (actions) => ask('reportPageActions', actions),
    },
    programWindows: {
      openAnother: () => ask('openProgramWindow'),
      isLastUsed: () => ask('isLastUsedWindow'),
      closeOthers: () => ask('closeOtherWindows'),
      onLastUsedChange: on('lastUsedWindowChanged', booleanOf),
      watchesMessages: () => ask('watchesMessages'),
      isAlerting: () => ask('isAlertingWindow'),
      onAlertingChange: on('alertingWindowChanged', booleanOf),
    },
    findBar: {
      // The wire carries one value per request, so several arguments travel as one object. Its
      // property names are part of the contract with the main process and must change on both
      // sides together.
      search: (text, direction) => ask('findBarSearch', { text, direction }),
      close: () => ask('findBarClose'),
      onResult: on('findBarResult', (value) => {
        if (!isRecord(value)) return undefined;
        const { active, matches } = value;
        return typeof active === 'number' && typeof matches === 'number' ? { active, matches } : undefined;
      }),
      // This event has no content, so the reader ignores the value and returns `null`. Returning
      // `undefined` would mark the message as malformed, as in the other readers. The second
      // function keeps that `null` from reaching the page's listener.
      onOpened: (listener) =>
        listen(
          wire,
          BRIDGE_CHANNELS.findBarOpened,
          () => null,
          () => listener(),
        ),
    },
    systemTheme: { follow: (mode) => ask('followPageTheme', mode) },
    windowControls: {
      minimize: () => ask('minimizeWindow'),
      toggleMaximize: () => ask('toggleMaximizeWindow'),
      close: () => ask('closeWindow'),
      isMaximized: () => ask('isWindowMaximized'),
      onMaximizedChange: on('maximizedChanged', booleanOf),
    },
    windowView: {
      onChange: on('windowViewChanged', (value) => {
        if (!isRecord(value)) return undefined;
        const { zoom, fullScreen } = value;
        // The zoom must be above zero: `{ zoom: 1.25, fullScreen: false }` passes, while a zoom of
        // 0, a negative one or `NaN` makes the whole message `undefined`. Neither field is
        // delivered without the other.
        const passes = typeof zoom === 'number' && zoom > 0 && typeof fullScreen === 'boolean';
        return passes ? { zoom, fullScreen } : undefined;
      }),
    },
    ...folderCalls(ask),
    ...builtInBrowserCalls(ask, on),
  };
}

/**
 * Spells out the generic signature, so that each method built by a helper can still take its own
 * answer type from `VelmoraDesktop`.
 */
type Ask = <Answer>(key: BridgeRequestKey, value?: unknown) => Promise<Answer>;
type On = <Value>(
  key: BridgeEventKey,
  read: (value: unknown) => Value | undefined,
) => (listener: (value: Value) => void) => () => void;

/**
 * Names the groups that `folderCalls` must supply, so the compiler reports one that is missing
 * there.
 */
type FolderCalls = Pick<
  VelmoraDesktop,
  | 'computer'
  | 'folderPicking'
  | 'folderRunner'
  | 'backgroundCommands'
  | 'screenRecordings'
  | 'folderForgetting'
  | 'localFolder'
>;

const folderCalls = (ask: Ask): FolderCalls => ({
  computer: { describe: () => ask('describeComputer'), siteAheadMs: () => ask('siteAheadMs') },
  folderPicking: {
    distributions: () => ask('wslDistributions'),
    // A call without a place sends `{}`, so the main process receives an object in that case too.
    // The default replaces `undefined` only; a `null` would be sent as it is.
    pick: (place = {}) => ask('pickFolder', place),
    make: (name, place = {}) => ask('makeFolder', { name, place }),
    defaultFolder: () => ask('defaultFolder'),
  },
  folderRunner: {
    carryOut: (signed) => ask('carryOutFolderRequest', signed),
    cancel: (requestId) => ask('cancelFolderRequest', requestId),
    stopWork: (work) => ask('stopFolderWork', work),
  },
  backgroundCommands: { stopAll: () => ask('stopAllBackgroundCommands') },
  screenRecordings: { stopAll: () => ask('stopAllScreenRecordings') },
  folderForgetting: {
    forget: (folder, person) => ask('forgetFolder', { folder, person }),
    keepHeld: (folders, person) => ask('keepHeldFolders', { folders, person }),
  },
  localFolder: {
    changes: (folder) => ask('localFolderChanges', { folder }),
    diffOf: (folder, relativePath) => ask('localFolderDiff', { folder, relativePath }),
    branches: (folder) => ask('localFolderBranches', { folder }),
    switchBranch: (folder, name) => ask('localFolderSwitchBranch', { folder, name }),
    makeBranch: (folder, name) => ask('localFolderMakeBranch', { folder, name }),
    // `shownPaths` goes along with the message, so the main process learns which paths the caller
    // passed as shown and not just the folder.
    commitAll: (folder, message, shownPaths) => ask('localFolderCommit', { folder, message, shownPaths }),
    push: (folder) => ask('localFolderPush', { folder }),
    pullRequestAddress: (folder) => ask('localFolderPullRequestAddress', { folder }),
    listLevel: (folder, relativePath) => ask('localFolderListLevel', { folder, relativePath }),
    readForViewing: (folder, relativePath) => ask('localFolderReadForViewing', { folder, relativePath }),
    // From here on the calls are keyed by conversation and not by folder.
    listBackgroundCommands: (conversationId) => ask('localFolderListBackground', { conversationId }),
    stopBackgroundCommand: (conversationId, id) => ask('localFolderStopBackground', { conversationId, id }),
    runningRecording: (conversationId) => ask('localFolderRunningRecording', { conversationId }),
    stopRecording: (conversationId) => ask('localFolderStopRecording', { conversationId }),
  },
});

/**
 * Needs `on` as well as `ask`, because the built-in browser also reports changes that the page did
 * not request.
 */
const builtInBrowserCalls = (ask: Ask, on: On): Pick<VelmoraDesktop, 'browserRunner' | 'builtInBrowser'> => ({
  browserRunner: {
    carryOut: (signed) => ask('carryOutBrowserRequest', signed),
    cancel: (requestId) => ask('cancelBrowserRequest', requestId),
    stopWork: (work) => ask('stopBrowserWork', work),
  },
  builtInBrowser: {
    focus: (input) => ask('builtInBrowserFocus', input),
    openSite: (input) => ask('builtInBrowserOpenSite', input),
    available: () => ask('builtInBrowserAvailable'),
    takeoverWaits: (takeover) => ask('builtInBrowserTakeoverWaits', takeover),
    takeoverEnds: (conversationId) => ask('builtInBrowserTakeoverEnds', conversationId),
    workGoesOn: (conversationId) => ask('builtInBrowserWorkGoesOn', conversationId),
    workEnds: (conversationId) => ask('builtInBrowserWorkEnds', conversationId),
    signedInAs: (personId) => ask('builtInBrowserSignedInAs', personId),
    siteIsAlsoAt: (address) => ask('builtInBrowserSiteIsAlsoAt', address),
    clearProfile: () => ask('builtInBrowserClearProfile'),
    state: (conversationId) => ask('builtInBrowserState', conversationId),
    closeConversation: (conversationId) => ask('builtInBrowserCloseConversation', conversationId),
    conversations: () => ask('builtInBrowserConversations'),
    onState: on('builtInBrowserStateChanged', (value) => {
      if (!isRecord(value)) return undefined;
      const { conversationId, tabs, activeTabId } = value;
      if (typeof conversationId !== 'string' || !Array.isArray(tabs)) return undefined;
      // `null` is accepted as the active tab, but a missing field is not: `undefined` is neither
      // `null` nor a string, so the whole state is refused.
      if (activeTabId !== null && typeof activeTabId !== 'string') return undefined;
      return { conversationId, tabs, activeTabId };
    }),
    onAgentOpened: on('builtInBrowserAgentOpened', (value) => {
      if (!isRecord(value)) return undefined;
      const { conversationId, tabId } = value;
      return typeof conversationId === 'string' && typeof tabId === 'string'
        ? { conversationId, tabId }
        : undefined;
    }),
  },
});

/**
 * Keeps `false` apart from a malformed value: `false` is returned as `false`, while 0, `null` or
 * "true" give `undefined`. A plain truth test would mix them up.
 */
const booleanOf = (value: unknown) => (typeof value === 'boolean' ? value : undefined);
