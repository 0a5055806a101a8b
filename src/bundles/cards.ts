// The dashboard's cards. They start before the controls that stand in them.
import $ from 'jquery';
import '../controls/cards';
import { allCards } from '../controls/cards/state';
import { before } from '../core/startup';

const RESTS = 200;

before.push(() => {
  $.fn.card.load();
  $(window).resizeEnd(() => allCards().card('relocation'), RESTS);
});
