import angular from 'angular-eslint';
import { defineConfig } from 'eslint/config';
import typescript from 'typescript-eslint';
import { importDirections } from './scripts/import-directions.ts';

/** ESLint's own rules worth having beside the compiler: each finds code that can't do what it says. */
const faults = [
  'array-callback-return',
  'dot-notation',
  'no-async-promise-executor',
  'no-compare-neg-zero',
  'no-cond-assign',
  'no-constant-binary-expression',
  'no-debugger',
  'no-dupe-else-if',
  'no-duplicate-case',
  'no-empty',
  'no-irregular-whitespace',
  'no-loss-of-precision',
  'no-misleading-character-class',
  'no-self-assign',
  'no-self-compare',
  'no-sparse-arrays',
  'no-template-curly-in-string',
  'no-unmodified-loop-condition',
  'no-unsafe-finally',
  'no-unsafe-optional-chaining',
  'no-useless-escape',
  'use-isnan',
];

/** Names that every page has: where a declaration is missing, the window's own would be read without a word. */
const windowNames = ['closed', 'event', 'length', 'name', 'origin', 'parent', 'status', 'top'];

export default defineConfig(
  { ignores: ['dist', 'out-tsc', 'coverage', '.angular', 'e2e/results'] },
  {
    files: ['**/*.ts'],
    extends: [typescript.configs.recommended],
    languageOptions: { parserOptions: { projectService: true, tsconfigRootDir: import.meta.dirname } },
    plugins: { house: { rules: { 'import-directions': importDirections } } },
    rules: {
      ...Object.fromEntries(faults.map((rule) => [rule, 'error'])),
      eqeqeq: ['error', 'smart'],
      'house/import-directions': 'error',
      '@typescript-eslint/no-explicit-any': 'off',
      // A promise that nobody waits for loses its failure. Where that is meant, `void` says so.
      '@typescript-eslint/await-thenable': 'error',
      '@typescript-eslint/no-floating-promises': 'error',
      '@typescript-eslint/no-misused-promises': ['error', { checksVoidReturn: false }],
      '@typescript-eslint/no-unused-vars': ['error', { ignoreRestSiblings: true, argsIgnorePattern: '^_' }],
    },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      'no-console': ['error', { allow: ['warn', 'error'] }],
      'no-restricted-globals': ['error', ...windowNames],
    },
  },
  {
    files: ['src/app/**/*.ts', 'server/**/*.ts'],
    // The kit knows no business until somebody signs in, letters tell the time of the world, and tests play with the clock.
    ignores: [
      'src/app/core/this-day.ts',
      'src/app/kit/**',
      'server/basics/letters.ts',
      '**/*.spec.ts',
      '**/*.testing.ts',
    ],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector: "NewExpression[callee.name='Date'][arguments.length=0]",
          message:
            'Ask thisDay(), today() or thisMoment(): a machine may stand in another time zone, or at another date.',
        },
      ],
    },
  },
  {
    files: ['src/**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    rules: { '@angular-eslint/template/no-autofocus': 'off' },
  },
);
