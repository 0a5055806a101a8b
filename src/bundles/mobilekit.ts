// The page kit of pages made for phones alone, as a script of its own: the build weighs it.
import '../kit/mobile';
