// The main page's own script: its frame, the menus, the favourites and the page opener.
import $ from 'jquery';
import '../shell/handlers';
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

publish({ addTab, loadMainMenu, load_fav_menu, getFavMenu, UpdateFavMenu, highlineMenuItem, init_template, calculate_menu });
startMainPage();

// After everything else that waits for the document, such as the choice of the language.
$(() =>
  setTimeout(() => {
    fillFixedParts();
    call('init_template');
  }, 0),
);
