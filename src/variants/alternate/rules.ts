// The rules of default values and checks. Page scripts know the former as `default`.
import $ from 'jquery';
import { installRules, rulePage } from '../../core/ruleTables';
import { sharedDefaults } from '../../data/rules/defaults';

/** No word stands for a date. */
installRules(sharedDefaults({ ...rulePage, words: {} }), 'all');
Object.assign($.fn, { default: $.fn.defaultValue });
