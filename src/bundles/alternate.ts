// What the pages of the alternate style stand on: the engines with that style's own lists and steps, drawn with the second page kit.
import $ from 'jquery';
import '../variants/alternate/family';
import '../kit/alone';
import '../kit/beside';
import '../core/model';
import '../core/actions';
import '../core/patterns';
import '../variants/alternate/helpers';
import '../variants/alternate/transport';
import '../variants/alternate/formats';
import '../variants/alternate/rules';
import '../variants/alternate/form';
import '../variants/alternate/datagrid';
import '../core/leaving';
import '../variants/alternate/fields';
import '../variants/alternate/refval';
import { startPage } from '../core/startup';
import { logOnAgain } from '../data/session';
import { guardPage } from '../kit/guard';
import { keepPages } from '../kit/logonOver';
import { startTabs } from '../kit/second/tabs';

guardPage(() => import('../settings/logon/goingOn'), logOnAgain);
keepPages(
  async () => (await import('../settings/logon/password')).askPassword,
  () => true,
);
$(() => {
  startPage();
  startTabs($('.semantic-tab .item'));
});
