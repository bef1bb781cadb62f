/** Calls that take the person to another address, page, tab, conversation or dialog. */
const MOVES =
  /^(navigate|goTo\w*|openPage|openTab|openCreated|openDialog|selectConversation|showThread|pickAlone)$/;
/**
 * Such calls with common names, which are recognised by the object before them: `writer.write`, `frame.go`,
 * `openPage.select`.
 */
const MOVES_ON =
  /\b(writer|address|frame|navigator|linkOpening|openPage)(\.getState\(\))?\.(write|go|open|openRow|select)$/;

const FUNCTIONS = ['FunctionDeclaration', 'FunctionExpression', 'ArrowFunctionExpression'];

const isCallbackOfThen = ({ parent }) =>
  parent.type === 'CallExpression' &&
  parent.callee.type === 'MemberExpression' &&
  parent.callee.property.name === 'then';

/**
 * After an `await`, the person may have gone elsewhere. Calls that take them somewhere must therefore go through the
 * `ifStillWaiting` of the press that asked for it. The callback of `ifStillWaiting` is checked as a function of its own,
 * without an `await` before it.
 */
export const lateMove = {
  create(context) {
    /**
     * For each function around the current node, from the outside in: whether this node runs after a wait, which is an
     * `await` before it or, in the callback of a `then`, the promise.
     */
    const waited = [];
    const visitors = {
      'AwaitExpression:exit'() {
        waited[waited.length - 1] = true;
      },
      CallExpression(call) {
        if (!waited.at(-1)) return;
        const callee = context.sourceCode.getText(call.callee);
        if (!MOVES.test(callee.split('.').at(-1)) && !MOVES_ON.test(callee)) return;
        context.report({
          node: call,
          message: `After a wait the person may have gone on: take atPress() of core/web/press before it, and call ${callee}() in its ifStillWaiting().`,
        });
      },
    };
    for (const kind of FUNCTIONS) {
      visitors[kind] = (node) => void waited.push(isCallbackOfThen(node));
      visitors[`${kind}:exit`] = () => void waited.pop();
    }
    return visitors;
  },
};
