import {
  type AliasableExpression,
  AliasNode,
  ColumnNode,
  type Expression,
  IdentifierNode,
  isOperationNodeSource,
  type OperationNode,
  RawNode,
  ValueNode,
} from 'kysely';

/**
 * A piece of SQL with bound values, like Kysely's own `sql`. That one imports the whole query builder, so many
 * screens would load 80 kB more before their first paint. This one only needs the nodes.
 */
export function rawSql<Value>(
  fragments: TemplateStringsArray,
  ...values: unknown[]
): AliasableExpression<Value> {
  const nodes = values.map((value) =>
    isOperationNodeSource(value) ? value.toOperationNode() : ValueNode.create(value),
  );
  return expressionOf(RawNode.create(fragments, nodes));
}

/** The name of a column inside `rawSql`. */
export function columnNamed(name: string): Expression<unknown> {
  return expressionOf(ColumnNode.create(name));
}

function expressionOf<Value>(node: OperationNode): AliasableExpression<Value> {
  const expression: AliasableExpression<Value> = {
    expressionType: undefined,
    toOperationNode: () => node,
    as: <Alias extends string>(alias: Alias) => ({
      expression,
      alias,
      toOperationNode: () => AliasNode.create(node, IdentifierNode.create(alias)),
    }),
  };
  return expression;
}
