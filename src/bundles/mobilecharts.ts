// The charts of pages made for phones alone.
import '../mobile/charts';
