import { createListeners } from '@velmora/core/async/listeners';
import { type BridgeAnswer, bridgeAnswerOf } from '../../../shared/bridge-wire';
import type { DeskQuestion } from '../../../shared/stand-in/desk';
import { messageOfText, textOfMessage } from '../../../shared/stand-in/message-text';
import type { MainMessage, PageMessage } from '../../../shared/stand-in/wire-message';
import type { BridgeSender, FindResult, PageKey, Prevent, ShellPage } from '../desktop-shell';
import { browserAddressOf, programAddressOf } from './addresses';
import { isPrevented } from './is-prevented';
import type { Tab } from './tab';

/** Where a page is shown: as a window's own page, or in a view over it. */
export interface PagePlace {
  /** Undefined until the browser has opened it. */
  tab(): Tab | undefined;
  frame(): string | undefined;
  /** Loads an address in the frame. */
  open(browserAddress: string): Promise<void>;
  focus(): void;
  close(): void;
  toggleDeveloperTools(): void;
  /**
   * Whether messages wait until the document has loaded. A view is a frame in the page below it and reloads with that
   * page, which the sender of a message cannot know.
   */
  queuesMessagesUntilLoaded: boolean;
}

/** What the pages of a program share. */
export interface PageSurroundings {
  zoomLevel(): number;
  setZoomLevel(level: number): void;
  download(address: string, name: string): void;
  answererOf(channel: string): ((value: unknown, sender: BridgeSender) => unknown) | undefined;
  handle(channel: string, value: unknown, sender: BridgeSender): void;
}

export interface StandInPage extends ShellPage {
  /** Must be called when the browser has opened the page's tab. */
  follow(tab: Tab): void;
  /** Whether the main process handles a key or a navigation instead of the page. */
  takes(question: DeskQuestion): boolean;
  /** Whether the page is left although it asked to stay. */
  leaves(): boolean;
  tellNewWindowAsked(browserAddress: string): void;
  tellProcessGone(): void;
  end(): void;
}

export function zoomFactorOf(level: number): number {
  return 1.2 ** level;
}

export function createPage(place: PagePlace, around: PageSurroundings): StandInPage {
  const found = createListeners<[FindResult]>();
  const keyPressed = createListeners<[PageKey, Prevent]>();
  const leaving = createListeners<[string, Prevent]>();
  const newWindowAsked = createListeners<[string]>();
  const navigationStarted = createListeners<[{ sameDocument: boolean }]>();
  const movedInside = createListeners();
  const newDocument = createListeners();
  const loaded = createListeners();
  const loadingStopped = createListeners();
  const processGone = createListeners();
  const destroyed = createListeners();
  let answerObjection = () => false;
  let isGone = false;
  let loading: { resolve: () => void; reject: (error: Error) => void } | undefined;
  let hasLoaded = false;
  let waitingTexts: string[] = [];

  function endLoading(end: (load: NonNullable<typeof loading>) => void): void {
    if (loading) end(loading);
    loading = undefined;
  }

  const page: StandInPage = {
    isDestroyed: () => isGone,
    load(address) {
      endLoading(({ reject }) => reject(new Error('Another address was loaded.')));
      return new Promise((resolve, reject) => {
        loading = { resolve, reject };
        place.open(browserAddressOf(address)).catch(reject);
      });
    },
    send(channel, value) {
      if (isGone) return;
      const message: MainMessage = { channel, value };
      const text = textOfMessage(message);
      const frame = place.frame();
      if (place.queuesMessagesUntilLoaded && !hasLoaded) waitingTexts.push(text);
      else if (frame) place.tab()?.sendText(frame, text);
    },
    focus: () => place.focus(),
    close: () => place.close(),
    toggleDeveloperTools: () => place.toggleDeveloperTools(),
    zoomLevel: () => around.zoomLevel(),
    setZoomLevel: (level) => around.setZoomLevel(level),
    zoomFactor: () => zoomFactorOf(around.zoomLevel()),
    find(text, options) {
      const frame = place.frame();
      if (!frame) return;
      place
        .tab()
        ?.desk(frame, 'find', text, options)
        .then((result) => found.tell({ ...result, final: true }))
        .catch(() => undefined);
    },
    stopFind() {
      const frame = place.frame();
      if (!frame) return;
      place
        .tab()
        ?.desk(frame, 'stopFind')
        .catch(() => undefined);
    },
    onFindResult: found.on,
    download: (address, name) => around.download(address, name),
    // Nothing to do: what a page records was set when the browser started.
    captureNext: async () => {},
    onKey: keyPressed.on,
    onLeaving: leaving.on,
    onNewWindowAsked: newWindowAsked.on,
    answerUnloadObjections(leaves) {
      answerObjection = leaves;
    },
    onNavigationStarted: navigationStarted.on,
    onMovedInside: movedInside.on,
    onNewDocument: newDocument.on,
    onLoaded: loaded.on,
    onLoadingStopped: loadingStopped.on,
    onProcessGone: processGone.on,
    onDestroyed: destroyed.on,

    follow(tab) {
      const isOwn = (frame: string) => frame === place.frame();
      tab.textReceived.on((frame, text, reply) => {
        if (isOwn(frame))
          take(messageOfText(text) as PageMessage, programAddressOf(tab.addressOf(frame)), reply);
      });
      tab.navigationStarted.on(
        (frame, sameDocument) => isOwn(frame) && navigationStarted.tell({ sameDocument }),
      );
      tab.movedInside.on((frame) => isOwn(frame) && movedInside.tell());
      tab.newDocument.on((frame, failedAddress) => {
        if (place.queuesMessagesUntilLoaded && frame === tab.topFrame) hasLoaded = false;
        if (!isOwn(frame)) return;
        hasLoaded = false;
        if (failedAddress) {
          endLoading(({ reject }) =>
            reject(new Error(`${programAddressOf(failedAddress)} could not be loaded.`)),
          );
        } else {
          newDocument.tell();
        }
      });
      tab.loaded.on((frame) => {
        if (!isOwn(frame)) return;
        hasLoaded = true;
        for (const text of waitingTexts) tab.sendText(frame, text);
        waitingTexts = [];
        endLoading(({ resolve }) => resolve());
        loaded.tell();
      });
      tab.loadingStopped.on((frame) => isOwn(frame) && loadingStopped.tell());
    },
    takes(question) {
      if (question.kind === 'leave') {
        const address = programAddressOf(question.address);
        return isPrevented((prevent) => leaving.tell(address, prevent));
      }
      const { key, alt, control, meta, shift } = question;
      return isPrevented((prevent) => keyPressed.tell({ key, alt, control, meta, shift }, prevent));
    },
    leaves: () => answerObjection(),
    tellNewWindowAsked: (address) => newWindowAsked.tell(programAddressOf(address)),
    tellProcessGone() {
      hasLoaded = false;
      processGone.tell();
    },
    end() {
      if (isGone) return;
      isGone = true;
      endLoading(({ reject }) => reject(new Error('The page was closed.')));
      destroyed.tell();
    },
  };

  function take(
    { ask, channel, value }: PageMessage,
    frameAddress: string,
    reply: (text: string) => void,
  ): void {
    const sender = { page, frameAddress };
    if (ask === undefined) {
      around.handle(channel, value, sender);
      return;
    }
    const work = around.answererOf(channel);
    void bridgeAnswerOf(() => {
      if (!work) throw new Error(`Nobody answers "${channel}".`);
      return work(value, sender);
    }).then(async (answer) => {
      const textWith = (given: BridgeAnswer) =>
        textOfMessage({ answered: ask, answer: given } satisfies MainMessage);
      const text = await bridgeAnswerOf(() => textWith(answer));
      reply('failure' in text ? textWith(text) : (text.value as string));
    });
  }

  return page;
}
