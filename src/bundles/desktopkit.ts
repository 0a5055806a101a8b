// The page kit of desktop pages. Its controls start first: what the family adds to them finds them standing.
import $ from 'jquery';
import '../kit/desktop/button';
import '../kit/desktop/panel';
import '../kit/desktop/dialog';
import '../kit/desktop/menu';
import '../kit/desktop/layout';
import '../kit/desktop/tabs';
import '../kit/desktop/fields/textbox';
import '../kit/desktop/fields/datebox';
import '../kit/desktop/fields/combobox';
import '../kit/desktop/fields/filebox';
import '../kit/desktop/fields/form';
import '../kit/desktop/progressbar';
import '../kit/desktop/grid';
import * as messages from '../kit/desktop/messages';
import { parse } from '../kit/desktop/parser';
import { followPrint } from '../kit/desktop/printProgress';
import { progress } from '../kit/desktop/progress';

// For the scripts of pages.
Object.assign($, { messages: { ...messages, progress, followPrint } });
$(() => parse());
