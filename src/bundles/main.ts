// The main page's own script: its frame, the menus, the favourites and the page opener.
import $ from 'jquery';
import '../controls/msgPush';
import '../kit/beside/app';
import '../shell/handlers';
import { logOnAgain } from '../data/session';
import { guardPage } from '../kit/guard';
import { keepPages } from '../kit/logonOver';
import { afterPaint } from '../kit/painted';
import { checkANNOUNCEMENT } from '../shell/announcements/check';
import { checkContact } from '../shell/contacts/sync';
import { deleteRecords, insertRecords, openContacts, selectRecords, setRecords, updateRecords } from '../shell/contacts/table';
import { getFavMenu, UpdateFavMenu } from '../shell/favourites/server';
import { highlineMenuItem } from '../shell/favourites/strip';
import { fillFixedParts } from '../shell/frame/fixed';
import { calculate_menu } from '../shell/frame/footer';
import { init_template } from '../shell/frame/template';
import { addTab } from '../shell/frames/open';
import { startMainPage } from '../shell/life/main';
import { loadMainMenu } from '../shell/menu/levels';
import { load_fav_menu } from '../shell/menu/side';
import { call, publish } from '../shell/page';
import { onNotificationAcitve } from '../shell/push/open';
import { onDeviceReady, registerDevice, registerDeviceLogon, successHandler } from '../shell/push/register';

// The shorthand makes each import's name the published key, so renaming an import here also
// renames what is published. The odd spellings, as in onNotificationAcitve, are therefore part of
// the keys.
publish({ addTab, loadMainMenu, load_fav_menu, getFavMenu, UpdateFavMenu, highlineMenuItem, init_template, calculate_menu });
publish({ openContacts, checkContact, setRecords, insertRecords, updateRecords, deleteRecords, selectRecords, checkANNOUNCEMENT });
publish({ onDeviceReady, registerDevice, successHandler, registerDeviceLogon, onNotificationAcitve });
guardPage(() => import('../settings/logon/goingOn'), logOnAgain);
// Resolves to the function askPassword itself, not to its result; its module is fetched when this
// callback is first called.
keepPages(async () => (await import('../settings/logon/password')).askPassword);
// Comes after the publishing above, so the names are handed over before the main page starts.
startMainPage();

// The fixed parts are filled first, and the template step is then left to afterPaint. It is named
// by a string that must match the key published above.
$(() => {
  fillFixedParts();
  afterPaint(() => call('init_template'));
});
