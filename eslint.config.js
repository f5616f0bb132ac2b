/*
 * Sets the lint rules in blocks that add up: a file gets the settings of each block whose pattern
 * it matches. TypeScript anywhere gets the general rules and the three local ones for imports and
 * layers, code under src also gets Angular's, and templates have a block of their own. The local
 * rules come from scripts and are registered as the plugin `console`, which is why their names
 * start with that prefix.
 */
import angular from 'angular-eslint';
import tseslint from 'typescript-eslint';

import { circles } from './scripts/lint-circles.mjs';
import { directions, layering } from './scripts/lint-directions.mjs';

/**
 * The first entry has nothing but `ignores`, which makes it apply to the whole run; with `files`
 * beside it, it would limit just that block. `no-floating-promises` needs type information, so it
 * stands in the src block, where `projectService` supplies it. The processor there hands templates
 * written inside components on to the HTML block.
 */
export default tseslint.config(
  { ignores: ['dist', '.angular', '.generated', '.data', 'node_modules', 'test-results'] },
  {
    files: ['**/*.ts'],
    extends: [tseslint.configs.recommended, tseslint.configs.stylistic],
    plugins: { console: { rules: { circles, directions, layering } } },
    rules: {
      'console/circles': 'error',
      'console/directions': 'error',
      'console/layering': 'error',
      'no-restricted-syntax': [
        'error',
        {
          selector: 'ObjectExpression > SpreadElement > ObjectExpression',
          message:
            'Write the members without the spread. The compiler does not find unknown members in a spread object.',
        },
      ],
      '@typescript-eslint/consistent-type-imports': ['error', { fixStyle: 'inline-type-imports' }],
      '@typescript-eslint/no-empty-function': 'off',
      '@typescript-eslint/no-non-null-assertion': 'off',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      '@typescript-eslint/prefer-for-of': 'off',
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    rules: {
      '@angular-eslint/component-selector': 'off',
      '@typescript-eslint/no-floating-promises': 'error',
      'no-restricted-imports': [
        'error',
        {
          name: '@angular/core',
          importNames: ['ChangeDetectionStrategy'],
          message: 'Leave it out: OnPush is the default.',
        },
        { name: 'vitest', message: 'Leave it out: the functions of Vitest are global here.' },
        { name: '@angular/material/progress-bar', message: 'Use app-progress (shared/page).' },
        { name: '@angular/material/select', message: 'Import selectParts (shared/fields).' },
        ...['@angular/material/dialog', '@angular/material/bottom-sheet', '@angular/cdk/dialog'].map((name) => ({
          name,
          message: 'Open it with injectDialogs(), and frame it with <app-dialog> or <app-popover>.',
        })),
      ],
    },
  },
  {
    files: ['src/**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    rules: { '@angular-eslint/template/elements-content': ['error', { allowList: ['appOrderHandle'] }] },
  },
);
