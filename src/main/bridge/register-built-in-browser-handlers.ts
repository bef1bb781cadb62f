/*
 * Connects the pages' requests about the built-in browser to two objects: `browserRunner`, which
 * carries out, cancels and stops signed requests, and `browser`, which holds the state, the
 * profile and the takeovers. Arguments arrive unchecked, so they are read through the argument
 * checks before either object sees them. What a handler returns becomes the result of its request.
 */
import type { BuiltInBrowserBridgeParts } from '../built-in-browser/built-in-browser-start';
import { conversationTabOf, signedRequestOf, textOf, textsOf } from './argument-checks';
import type { Answer, WindowOfSender } from './bridge-answer';

export function registerBuiltInBrowserHandlers(
  answer: Answer,
  windowOfSender: WindowOfSender,
  { browserRunner, builtInBrowser: browser }: BuiltInBrowserBridgeParts,
): void {
  answer('carryOutBrowserRequest', (value, sender) => browserRunner.carryOut(signedRequestOf(value), sender));
  answer('cancelBrowserRequest', (id) => browserRunner.cancel(textOf(id)));
  answer('stopBrowserWork', (value) => browserRunner.stopWork(textsOf(value, ['conversationId'])));

  answer('builtInBrowserSignedInAs', (personId) => browser.signedInAs(textOf(personId)));
  answer('builtInBrowserSiteIsAlsoAt', (address) => browser.siteIsAlsoAt(textOf(address)));
  answer('builtInBrowserClearProfile', () => {
    // A request that is still being checked must not start Chrome again.
    browserRunner.cancelAll();
    return browser.clearProfile();
  });
  answer('builtInBrowserState', (id) => browser.stateOf(textOf(id)));
  answer('builtInBrowserCloseConversation', (id) => browser.closeConversation(textOf(id)));
  answer('builtInBrowserConversations', () => browser.conversations());
  answer('builtInBrowserFocus', (value) => {
    const { conversationId, tabId } = conversationTabOf(value);
    return browser.focus(conversationId, tabId);
  });
  // Both texts are checked before `openWebsite` is called, so a missing address opens nothing.
  answer('builtInBrowserOpenSite', (value) => {
    const { conversationId, url } = textsOf(value, ['conversationId', 'url']);
    return browser.openWebsite(conversationId, url);
  });
  answer('builtInBrowserAvailable', () => browser.available());
  answer('builtInBrowserTakeoverWaits', (value) =>
    browser.takeoverWaits(conversationTabOf(value).conversationId),
  );
  answer('builtInBrowserTakeoverEnds', (id) => browser.takeoverEnds(textOf(id)));
  // The window is passed along with the conversation, so that reports of two windows about the
  // same conversation can be told apart. A page without a Program Window fails here, because
  // `windowOfSender` throws.
  answer('builtInBrowserWorkGoesOn', (id, sender) => browser.workGoesOn(windowOfSender(sender), textOf(id)));
  answer('builtInBrowserWorkEnds', (id, sender) => browser.workEnds(windowOfSender(sender), textOf(id)));
}
