import ts from 'typescript';

const iconWord = /^(icon|\w+Icon)s?$/;
const iconAttribute = /\s(\[?)(?:icon|\w+Icon)\]?="([^"]*)"/g;

/**
 * The icon names in a source file. These are the texts in attributes, members, variables and functions that are called `icon`
 * or `…Icon`, or `…Icons` for a table. Texts in conditions don't count.
 */
export function iconNames(path, source) {
  const names = [];
  for (const [, bound, value] of source.matchAll(iconAttribute)) {
    if (bound) names.push(...results(parse(`(${value})`).statements[0]?.expression));
    else if (!value.includes('{{')) names.push(value);
  }
  const visit = (node) => {
    if (iconWord.test(node.name?.text ?? '')) names.push(...results(node.initializer ?? node.body));
    ts.forEachChild(node, visit);
  };
  if (path.endsWith('.ts')) visit(parse(source));
  // Names with a slash or a dot are files.
  return names.filter((name) => name && !/[./]/.test(name));
}

const parse = (source) => ts.createSourceFile('source.ts', source, ts.ScriptTarget.Latest);

const choosing = [ts.SyntaxKind.QuestionQuestionToken, ts.SyntaxKind.BarBarToken];
const holders = /^(computed|input|model|signal)$/;

/** The texts that can be the result of an expression or a function. */
function results(node) {
  if (!node) return [];
  if (ts.isStringLiteralLike(node)) return [node.text];
  if (ts.isConditionalExpression(node)) return [node.whenTrue, node.whenFalse].flatMap(results);
  if (ts.isBinaryExpression(node) && choosing.includes(node.operatorToken.kind))
    return [node.left, node.right].flatMap(results);
  if (ts.isCallExpression(node)) return holders.test(node.expression.text ?? '') ? results(node.arguments[0]) : [];
  if (ts.isArrowFunction(node)) return results(node.body);
  if (ts.isBlock(node)) return node.statements.flatMap(results);
  if (ts.isIfStatement(node)) return [node.thenStatement, node.elseStatement].flatMap(results);
  if (ts.isArrayLiteralExpression(node)) return node.elements.flatMap(results);
  if (ts.isObjectLiteralExpression(node)) return tableValues(node);
  const wraps = [ts.isParenthesizedExpression, ts.isAsExpression, ts.isElementAccessExpression, ts.isReturnStatement];
  return wraps.some((isWrapper) => isWrapper(node)) ? results(node.expression) : [];
}

/** A record with a member `icon` isn't a table of icons. */
function tableValues({ properties }) {
  if (properties.some(({ name }) => iconWord.test(name?.text ?? ''))) return [];
  return properties.flatMap(({ initializer }) => results(initializer));
}
