// The page kit of desktop pages. Its controls start first: what the family adds to them finds them standing.
import $ from 'jquery';
import { parse } from '../kit/desktop/parser';

$(() => parse());
