// The fields of pages made for phones alone that are more than a plain input: dates, choices, lookups and files.
import '../mobile/fields/choices';
import '../mobile/fields/dates';
import '../mobile/fields/file';
import '../mobile/fields/flipswitch';
import '../mobile/fields/refval';
import '../mobile/fields/upload';
