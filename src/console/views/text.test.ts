/*
 * Checks how `readText` splits a stored `create` statement into the head that follows the name,
 * `param`, and the body, `sql`.
 */
import { expect, test } from 'vitest';
import { readText } from './text';

test.each<[definition: string, name: string, sql: string | undefined, param?: string]>([
  ['CREATE VIEW V1 AS SELECT 1', 'V1', 'SELECT 1'],
  ['create view v1 as\nselect 1', 'V1', 'select 1'],
  ['CREATE VIEW V1 AS(SELECT 1)', 'V1', '(SELECT 1)'],
  ['CREATE VIEW Cases AS SELECT 1', 'Cases', 'SELECT 1'],
  ['CREATE VIEW Case AS SELECT * FROM Cases', 'Case', 'SELECT * FROM Cases'],
  ['CREATE VIEW [dbo].[Sales as of now] AS SELECT 1', 'Sales as of now', 'SELECT 1'],
  ['CREATE VIEW "He said ""as""" AS SELECT 1', 'He said "as"', 'SELECT 1'],
  ['CREATE VIEW 客戶 (名稱, "as") AS SELECT a AS b FROM c', '客戶', 'SELECT a AS b FROM c', '(名稱, "as")'],
  ['-- V1 as it was\nCREATE VIEW V1 /* as ever */ AS SELECT 1', 'V1', 'SELECT 1', '/* as ever */'],
  ["CREATE PROCEDURE P1 @kind char(2) = 'as', @last int\nAS\nBEGIN\nEND", 'P1', 'BEGIN\nEND', "@kind char(2) = 'as', @last int"],
  ['CREATE PROCEDURE P1 @day datetime -- as text\nAS SELECT @day', 'P1', 'SELECT @day', '@day datetime -- as text\n'],
  ['CREATE PROC P1 @basis int AS SELECT @basis', 'P1', 'SELECT @basis', '@basis int'],
  ['CREATE VIEW V2 AS SELECT 1', 'V1', undefined],
  ['CREATE VIEW V1', 'V1', undefined],
])('%s', (definition, name, sql, param = '') => {
  // Without an expected `sql` the whole result has to be undefined, as for another object's name
  // or a missing body.
  expect(readText(definition, name)).toEqual(sql === undefined ? undefined : { sql, param });
});
