// The program page_trial. The game starts it to try out web pages, see PageTrial.
#include "page/page_trial.h"

int main() {
    PageTrial::run();
}
