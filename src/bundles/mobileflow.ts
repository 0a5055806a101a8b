// The workflow client of pages made for phones: the work list, and what the forms of items need.
import '../mobile/flow';
