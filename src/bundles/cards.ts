// The dashboard's cards. Framed pages load them before the core, so that they start before the other controls.
import $ from 'jquery';
import '../controls/cards';
import { allCards } from '../controls/cards/state';

const RESTS = 200;

$(() => {
  $.fn.card.load();
  $(window).resizeEnd(() => allCards().card('relocation'), RESTS);
});
