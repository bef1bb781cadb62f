/**
 * `element()` of a locator throws if the element is not there yet. In an async function, a test can wait for it. Other
 * functions may call it, because `expect.poll` runs them again.
 */
export const waitingElement = {
  create(context) {
    /** For each function around the current node, from the outside in, whether it is async. */
    const around = [];
    const enter = (node) => void around.push(node.async);
    const leave = () => void around.pop();
    return {
      FunctionDeclaration: enter,
      'FunctionDeclaration:exit': leave,
      FunctionExpression: enter,
      'FunctionExpression:exit': leave,
      ArrowFunctionExpression: enter,
      'ArrowFunctionExpression:exit': leave,
      CallExpression(node) {
        const { callee, arguments: given } = node;
        if (!around.at(-1) || callee.property?.name !== 'element' || given.length > 0) return;
        context.report({
          node,
          message:
            'This throws if the element is not there yet: take `await ….findElement()`, or hand the locator on.',
        });
      },
    };
  },
};
